import { mkdirSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, expect } from 'vitest'
import { PATH_ASSETS } from '#contracts/features/choose-path.ts'
import { OVERLAY_HOST_NAME, OVERLAY_PAGE_ROUTES } from '#contracts/overlay-address.ts'
import { launchBrowser } from '../browser.ts'
import { createUser, startDesktop } from '../desktop.ts'
import { PNG } from '../features/creator.ts'
import { wav } from '../features/wav.ts'
import { call } from '../http-call.ts'
import { startLiveRoom } from '../live-room/room.ts'
import { startSite } from '../live-room/site.ts'
import { PATIENCE_MS } from '../patience.ts'
import { findFreePort, stop } from '../programs.ts'
import { startRankSite } from '../services/rank-site.ts'
import { startSpotify } from '../services/spotify.ts'
import { MP3 } from '../voices/services.ts'
import { everythingOn, GIFTS, SOUNDS, VIEWERS } from './cast.ts'
import { everDrawnOn, heardOn, isListening, textOn, watch } from './watch.ts'

const pathOf = (route: string) => route.replace(':goalType', 'coins')

/** Every address that we publish: a new overlay joins the show by itself. */
export const OVERLAYS = OVERLAY_PAGE_ROUTES.map(([route]) => pathOf(route))

/** Laid out as in a scene, but painted small and with little motion: some thirty pages share one processor here. */
const SOURCE = {
  viewport: { width: 800, height: 600 },
  deviceScaleFactor: 0.125,
  reducedMotion: 'reduce',
} as const

/** The room, and all else that lies outside this computer. */
async function startOutside() {
  const room = await startLiveRoom()
  const site = await startSite(room)
  afterAll(async () => {
    site.close()
    await room.close()
  })
  const spotify = await startSpotify()
  for (const host of ['accounts.spotify.com', 'api.spotify.com'])
    site.services[host] = spotify.addresses.accounts
  process.env.ZINTRA_RANK_SITE_URL = (await startRankSite()).address

  const pictures = [
    '/album.jpg',
    ...Object.values(VIEWERS).map(({ handle }) => `/${handle}.webp`),
    ...Object.values(GIFTS).map(({ id }) => `/${id}.png`),
  ]
  for (const path of pictures)
    site.routes[path] = () => ({ headers: { 'content-type': 'image/png' }, body: PNG })
  site.routes['/polly/speak'] = () => ({
    headers: { 'content-type': 'application/json' },
    body: { success: true, speak_url: 'https://polly.streamlabs.com/clip' },
  })
  site.routes['/clip'] = () => ({ headers: { 'content-type': 'audio/mpeg' }, body: MP3 })
  return { room, site, spotify }
}

/** A streamer's computer, with Zintra installed and a browser in the place of their broadcasting software. */
export async function setUpStudio() {
  const outside = await startOutside()
  const eventPort = await findFreePort()
  const { port, dataRoot } = await createUser(everythingOn(eventPort))
  mkdirSync(join(dataRoot, 'data', 'sounds'), { recursive: true })
  for (const sound of SOUNDS) writeFileSync(join(dataRoot, 'data', 'sounds', `${sound}.wav`), wav(0.1))

  const broadcaster = await (await launchBrowser()).newContext(SOURCE)
  broadcaster.setDefaultTimeout(PATIENCE_MS)
  // All sources load at once, as when a scene is opened.
  broadcaster.setDefaultNavigationTimeout(3 * PATIENCE_MS)
  const sources = new Map<string, Page>()
  let application: Awaited<ReturnType<typeof startDesktop>>

  const dashboard = () => application.find('dashboard')!
  const get = async (path: string) => (await call(port, path)).body
  const eventually = <Value>(message: string, read: () => Value) => expect.poll(read, { message })

  return {
    ...outside,
    port,
    eventPort,
    dashboard,
    get,
    log: () => application.log(),

    /** What a source shows, what it has ever shown, and what a route answers: each to be waited for. */
    overlay: (path: string) => eventually(path, () => textOn(sources.get(path)!)),
    overlayHistory: (path: string) => eventually(path, () => everDrawnOn(sources.get(path)!)),
    answerTo: (path: string) => eventually(path, () => get(path)),
    /** What the streamer's speakers have played since Zintra started: sounds by their name, and "speech". */
    speakers: () =>
      eventually('the speakers', async () =>
        (await heardOn(dashboard()))
          .filter(address => !address.includes(PATH_ASSETS))
          .map(address => /\/sounds\/(\w+)\//.exec(address)?.[1] ?? 'speech'),
      ),
    /** Apart from those, since they come by the game's own clock. */
    pathSounds: () =>
      eventually('the sounds of Choose Your Path', async () =>
        (await heardOn(dashboard()))
          .filter(address => address.includes(PATH_ASSETS))
          .map(file => basename(file)),
      ),

    /** As a button of a stream deck would. */
    async press(path: string, body = {}): Promise<void> {
      expect(await call(port, path, { body })).toMatchObject({ status: 200 })
    },

    async startZintra(): Promise<void> {
      application = await startDesktop(dataRoot)
      await watch('the dashboard', await application.shown('dashboard'))
      await dashboard().locator('#launch-loader').waitFor({ state: 'hidden' })
      await dashboard().getByText('Server running').waitFor()
    },

    killZintra: () => stop(application.child),

    async addSource(path: string): Promise<void> {
      const page = await broadcaster.newPage()
      sources.set(path, page)
      await watch(path, page)
      await page.goto(`http://${OVERLAY_HOST_NAME}:${port}${path}`)
    },

    /** The sources that would miss an event now. */
    deafSources: () =>
      eventually('sources that are not connected', () =>
        [...sources].filter(([, page]) => !isListening(page)).map(([path]) => path),
      ),
  }
}
