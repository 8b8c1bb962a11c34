import { computed, signal } from '@preact/signals'
import {
  normalizeSocialsAccounts,
  type SocialAccount,
  type SocialsOverlaySettings,
  socialsOverlayDefaults,
} from '#contracts/settings/socials-overlay.ts'
import { lookOf } from '#contracts/socials/look.ts'
import { clean, shownAccounts } from '#contracts/socials/platforms.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import type { SettingsHooks } from '../../frame/module.ts'
import { createDashboardAutosave } from '../../frame/saving/autosave.ts'

/** The editor's share of the section. A handle stands here as it is being typed. */
type Edited = Pick<SocialsOverlaySettings, 'enabled' | 'presence' | 'accounts'>

const editedOf = ({ enabled, presence, accounts }: Edited): Edited => ({ enabled, presence, accounts })

export const edited = signal(editedOf(socialsOverlayDefaults))
export const look = signal(lookOf(socialsOverlayDefaults))
export const isReady = signal(false)
const failure = signal('')
export const saveError = computed(() =>
  hasBlankAccount() ? 'Enter a handle, or remove the social to free its slot.' : failure.value,
)
/** As the server holds it. */
let stored = editedOf(socialsOverlayDefaults)
/** Whether the way to the overlay is being pointed out. */
export const isNudging = signal(false)
export const shownCount = computed(() => shownAccounts(edited.value.accounts).length)
export const hasSomethingToShow = computed(() => edited.value.enabled && shownCount.value > 0)

export const isBlank = (account: SocialAccount) => clean(account.handle) === ''

export const hasBlankAccount = () => edited.value.accounts.some(isBlank)

const isSame = (one: Edited, other: Edited) => JSON.stringify(one) === JSON.stringify(other)

let isNudgePending = false

const payload = (): Edited => ({
  ...edited.value,
  accounts: normalizeSocialsAccounts(edited.value.accounts.map(cleaned)),
})

/**
 * The server drops a row without a handle. One that was cleared keeps its old handle there until it has a new one,
 * but leaves the show at once.
 */
function cleaned(account: SocialAccount): SocialAccount {
  if (!isBlank(account)) return { ...account, handle: clean(account.handle) }
  const kept = stored.accounts.find(({ platform }) => platform === account.platform)
  return { ...account, handle: kept?.handle ?? '', enabled: false }
}

const autosave = createDashboardAutosave({
  read: payload,
  async persist(socialsOverlay) {
    if (!isSame(socialsOverlay, stored)) await ask('POST /settings', { socialsOverlay })
    stored = socialsOverlay
  },
  accepted() {
    failure.value = ''
    if (isNudgePending && hasSomethingToShow.value) isNudging.value = true
    isNudgePending = false
  },
  failed(error) {
    failure.value = reasonOf(error, 'Save failed')
  },
})

export function edit(change: Partial<Edited>, { immediate = true } = {}): void {
  if (!isReady.value) return
  edited.value = { ...edited.value, ...change }
  void autosave.edit(immediate)
}

export function editAccount(platform: string, change: Partial<SocialAccount>): void {
  const accounts = edited.value.accounts.map(account =>
    account.platform === platform ? { ...account, ...change } : account,
  )
  edit({ accounts }, { immediate: false })
}

export function addAccount(account: SocialAccount): void {
  const { accounts } = edited.value
  isNudgePending ||= accounts.length === 0
  edit({ accounts: [...accounts, account] })
}

export function takeStored(section: SocialsOverlaySettings, expectedRevision?: number | null): void {
  look.value = lookOf(section)
  if (isReady.value && !autosave.canHydrate(expectedRevision)) return
  // The echo of a save must not tidy a handle under the streamer's fingers.
  const isEcho = isSame(editedOf(section), payload())
  stored = editedOf(section)
  if (!isEcho) edited.value = stored
  isReady.value = true
}

export const socialsSettings: SettingsHooks = {
  prepareForSettingsReload: autosave.prepareForSettingsReload,
  flushAutosave: autosave.flush,
  applySettings: (settings, { expectedRevision }) => takeStored(settings.socialsOverlay, expectedRevision),
}
