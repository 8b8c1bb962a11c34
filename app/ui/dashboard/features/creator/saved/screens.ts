import { signal } from '@preact/signals'
import { Refusal } from '#contracts/api.ts'
import type { ScreenWithUrl } from '#contracts/features/creator.ts'
import { ask } from '../../../../shared/local-server.ts'
import { inTurn } from './in-turn.ts'
import { failLoading } from './loading.ts'

/** The most recently changed first. */
export const screens = signal<readonly ScreenWithUrl[]>([])

export const screenOf = (itemId: string) =>
  screens.value.find(screen => screen.assignedOverlayIds.includes(itemId))

/** For work that has its turn. */
export async function loadScreens(): Promise<void> {
  screens.value = (await ask('GET /creator/screens')).screens
}

/** One change can touch two Screens and their order, so the list is read again. */
function changeScreens(request: () => Promise<unknown> | undefined): Promise<void> {
  return inTurn(async () => {
    try {
      await request()
    } catch (error) {
      // A refusal can mean that our list is out of date.
      if (error instanceof Refusal) await loadScreens().catch(failLoading)
      throw error
    }
    // The change is made: to call it failed would invite making it twice.
    await loadScreens().catch(failLoading)
  })
}

/** The number that comes next is taken where an earlier Screen was deleted or renamed. */
function freeName(): string {
  const names = screens.value.map(screen => screen.name)
  let number = names.length + 1
  while (names.includes(`Screen ${number}`)) number++
  return `Screen ${number}`
}

export const createScreen = () => changeScreens(() => ask('POST /creator/screens', { name: freeName() }))

export const renameScreen = (id: string, name: string) =>
  changeScreens(() => ask('PATCH /creator/screens/:id', { id }, { name }))

export const deleteScreen = (id: string) => changeScreens(() => ask('DELETE /creator/screens/:id', { id }))

/** An empty `screenId` takes the item off its Screen. */
export function assignOverlayToScreen(screenId: string, overlayId: string): Promise<void> {
  return changeScreens(() => {
    if (screenId) return ask('PUT /creator/screens/:id/overlays/:overlayId', { id: screenId, overlayId })
    const previous = screenOf(overlayId)
    return previous && ask('DELETE /creator/screens/:id/overlays/:overlayId', { id: previous.id, overlayId })
  })
}
