import './socials.css'
import { isRecord } from '#contracts/readers.ts'
import { normalizeSocialsOverlay } from '#contracts/settings/socials-overlay.ts'
import { ask } from '../shared/ask.ts'
import { fetchFont, hideUntilFontsAreHere } from '../shared/fetch-font.ts'
import { isCustomize, isPreview } from '../shared/page-mode.ts'
import { connect } from '../shared/socket-connect.ts'
import { createPresence } from './presence.ts'

/**
 * The streamer's accounts, now and then. Unlike the pages of `startOverlay` it begins anew at every read, whether
 * anything has changed or not.
 */

const presence = createPresence()
let stored = {}
/** Kept apart, since a window's first message may be here before the first answer. */
let unsaved = {}
let loadRevision = 0

const config = () => normalizeSocialsOverlay({ ...stored, ...unsaved }, { onDropped: console.warn })

async function loadInitial({ isTest = false } = {}): Promise<void> {
  const revision = ++loadRevision
  const answer = await ask('GET /socials/config').catch(error => {
    console.warn('No socials are shown until they can be read:', error)
  })
  if (revision !== loadRevision) return
  stored = answer?.socialsOverlay ?? { ...stored, accounts: [] }
  fetchFont(config().font)
  hideUntilFontsAreHere()
  if (answer && isTest && config().enabled) presence.testRun(config())
  else presence.restart(config())
}

function hearWindow({ source, data }: MessageEvent): void {
  if (parent === window || source !== parent) return
  const isUpdate = data?.type === 'config-update' && isRecord(data.config)
  if (isUpdate) unsaved = { ...unsaved, ...data.config }
  if (isUpdate || data?.type === 'demo-start') presence.restart(config(), { immediate: true })
  if (data?.type === 'demo-stop') presence.stop()
}

const socket = connect(isPreview ? {} : { onResync: () => loadInitial() })
socket.on('overlay-config-update', update => {
  if (update.socialsOverlay && !isCustomize) void loadInitial()
})
if (isPreview) {
  document.body.classList.add('preview-mode')
  addEventListener('message', hearWindow)
} else socket.on('socials-test', () => loadInitial({ isTest: true }))
void loadInitial()
