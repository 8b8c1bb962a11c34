import { ask } from '../../../../shared/local-server.ts'
import { inTurn } from './in-turn.ts'
import { items, putItem } from './items.ts'
import { failLoading, loading } from './loading.ts'
import { loadScreens } from './screens.ts'
import { SEED_OVERLAYS } from './seed.ts'

/** The sample is a courtesy: the library works without it, and the next start offers it again. */
async function storeSeed(): Promise<void> {
  try {
    for (const overlay of SEED_OVERLAYS) await putItem(overlay)
  } catch (error) {
    console.warn('The sample overlay could not be stored:', error)
  }
}

/**
 * Reads items and Screens, since live events change a webhook's status. A failed read is no empty store: it writes
 * nothing and can be tried again.
 */
export async function loadLibrary(): Promise<void> {
  const { state } = loading.value
  if (state === 'loading') return
  const isFirst = state !== 'loaded'
  if (isFirst) loading.value = { state: 'loading' }
  try {
    await inTurn(async () => {
      items.value = (await ask('GET /creator/overlays')).overlays
      await loadScreens()
      if (isFirst && items.value.length === 0) await storeSeed()
    })
    loading.value = { state: 'loaded' }
  } catch (error) {
    failLoading(error)
  }
}
