import { signal } from '@preact/signals'
import { createTurns } from '#contracts/in-turn.ts'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf, requireOk } from '../../../shared/local-server.ts'
import { draftOf, readFormInteraction } from './draft.ts'
import {
  type Config,
  confirmed,
  findSaved,
  form,
  formError,
  isLoaded,
  openInForm,
  status,
  whilePending,
} from './state.ts'

const TIME_LIMIT_MS = 8000

type Switches = Partial<Pick<Config, 'enabled' | 'gameCompatibilityMode'>>

/** What a switch shows while its save is under way. */
export const wanted = signal<Switches>({})

const inTurn = createTurns()
let latest: Promise<void> | undefined

export const savesSettled = (): Promise<void> => inTurn(() => {})

export function applyConfig(config: Config): void {
  confirmed.value = config
  isLoaded.value = true
  const saved = findSaved(form.value.id)
  if (saved) form.takeStored(draftOf(saved))
  else if (!form.isEdited) openInForm(config.interactions[0])
}

/** A request that got no answer may still have been carried out, so the server is asked first. */
export async function restoreAuthoritativeConfig(): Promise<void> {
  const signal = AbortSignal.timeout(TIME_LIMIT_MS)
  const settings = await ask('GET /settings', undefined, { signal }).catch(() => undefined)
  applyConfig(settings?.streamInteractions ?? confirmed.value)
}

async function send({ enabled, gameCompatibilityMode, interactions }: Config): Promise<void> {
  const streamInteractions = { enabled, gameCompatibilityMode, interactions }
  try {
    const signal = AbortSignal.timeout(TIME_LIMIT_MS)
    const answer = requireOk(await ask('POST /settings', { streamInteractions }, { signal }))
    confirmed.value = answer.streamInteractions ?? streamInteractions
  } catch (error) {
    await restoreAuthoritativeConfig()
    throw error
  }
}

/** One after the other, and each change is made at its turn, or it would take back the one before it. */
async function saveConfig(change: (config: Config) => Partial<Config>, message: string): Promise<void> {
  const turn = inTurn(() => send({ ...confirmed.value, ...change(confirmed.value) }))
  latest = turn
  await whilePending(() => turn)
  if (latest === turn) toast(message, 'success')
}

export async function saveCurrentInteraction(): Promise<void> {
  const submitted = form.value
  formError.value = ''
  try {
    const edited = readFormInteraction(submitted)
    await saveConfig(
      ({ interactions }) => ({
        interactions: findSaved(edited.id)
          ? interactions.map(saved => (saved.id === edited.id ? edited : saved))
          : [...interactions, edited],
      }),
      'Interaction saved',
    )
    // Whoever has typed on meanwhile keeps what they typed.
    if (form.value === submitted) openInForm(findSaved(edited.id))
  } catch (error) {
    formError.value = reasonOf(error, 'Save failed')
  }
}

export async function deleteCurrentInteraction(): Promise<void> {
  const { id } = form.value
  formError.value = ''
  try {
    await saveConfig(
      ({ interactions }) => ({ interactions: interactions.filter(saved => saved.id !== id) }),
      'Interaction deleted',
    )
    if (form.value.id === id) openInForm(confirmed.value.interactions[0])
  } catch (error) {
    formError.value = reasonOf(error, 'Delete failed')
  }
}

export async function saveSwitch(change: Switches, message: string): Promise<void> {
  wanted.value = change
  try {
    await saveConfig(() => change, message)
  } catch (error) {
    formError.value = reasonOf(error, 'Save failed')
    status.value = { tone: 'failure', text: 'Could not save the setting. The previous state was restored.' }
    toast('Could not save the setting. Previous state restored.', 'error')
  }
  wanted.value = {}
}
