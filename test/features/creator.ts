import type {
  CreatorLayer,
  CreatorOverlay,
  CreatorTrigger,
  ItemToSave,
  ScreenWithUrl,
} from '#contracts/features/creator.ts'
import { call } from '../http-call.ts'

/** One pixel. */
export const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
)

export function textLayer(content: string, rest: Partial<CreatorLayer> = {}): CreatorLayer {
  return { id: content, type: 'text', x: 10, y: 20, w: 50, h: 10, text: { content }, ...rest }
}

export function design(id: string, rest: Partial<CreatorOverlay> = {}): CreatorOverlay {
  const layers = [textLayer('{username}')]
  return { id, name: id, savedAt: 1, duration: 5, trigger: { event: 'follows' }, layers, ...rest }
}

export function webhookItem(id: string, url: string, trigger: CreatorTrigger): ItemToSave {
  return { id, name: id, savedAt: 1, duration: 5, kind: 'webhook', trigger, webhook: { url }, layers: [] }
}

/** The routes of Create, as a tool on this machine would call them. */
export function callCreator(port: number) {
  const send = (method: string, path: string, body?: unknown) =>
    call(port, `/creator/${path}`, { method, body })
  const save = (overlay: { id: string }) => send('PUT', `overlays/${overlay.id}`, { overlay })
  const addScreen = async (name: string): Promise<ScreenWithUrl> =>
    (await send('POST', 'screens', { name })).body.screen

  return {
    send,
    save,
    addScreen,

    /** Saves the items and puts them on a new Screen. */
    async putOnScreen(...items: ItemToSave[]): Promise<ScreenWithUrl> {
      const screen = await addScreen('Main')
      for (const item of items) {
        await save(item)
        const { status } = await send('PUT', `screens/${screen.id}/overlays/${item.id}`)
        if (status !== 200) throw new Error(`${item.id} was refused.`)
      }
      return screen
    },

    async deleteEverything(): Promise<void> {
      for (const list of ['overlays', 'screens']) {
        for (const { id } of (await send('GET', list)).body[list]) await send('DELETE', `${list}/${id}`)
      }
    },
  }
}
