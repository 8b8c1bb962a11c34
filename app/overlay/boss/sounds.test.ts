import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openPage, pauseClock } from '#test/browser.ts'
import { addBossParts } from '#test/features/boss-stage.ts'
import { startLocalServer } from '#test/local-server.ts'

const FOLDER = join(import.meta.dirname, '..', 'public', 'sounds', 'boss')
const server = await startLocalServer()

test.each(readdirSync(FOLDER))('%s is short, as loud as the others, and neither clips nor clicks', name => {
  const file = readFileSync(join(FOLDER, name))
  const rate = file.readUInt32LE(24)
  const samples = Array.from(
    { length: (file.length - 44) / 2 },
    (_, index) => file.readInt16LE(44 + 2 * index) / 32_768,
  )
  const levels = Array.from({ length: (samples.length / rate) * 100 }, (_, step) => {
    const tenth = samples.slice((step * rate) / 100, ((step + 10) * rate) / 100)
    return Math.hypot(...tenth) / Math.sqrt(rate / 10)
  })
  expect(samples.length / rate).toBeLessThan(1.5)
  expect(Math.max(...levels)).toBeCloseTo(0.225, 1.3)
  expect(Math.max(...samples.map(Math.abs))).toBeLessThan(0.95)
  expect(Math.abs(samples[0]!) + Math.abs(samples.at(-1)!)).toBeLessThan(0.002)
})

/** A sound set that starts muted, on a page that notes its master gain and every sound that starts. */
async function openSounds() {
  const page = await openPage(`http://127.0.0.1:${server.port}/images/battle/boss-battle-logo.png`)
  await addBossParts(page)
  await page.mouse.click(1, 1)
  const rig = await page.evaluateHandle(() => {
    const seen = {
      volume: undefined as number | undefined,
      master: undefined as GainNode | undefined,
      starts: 0,
    }
    const { createGain } = AudioContext.prototype
    AudioContext.prototype.createGain = function () {
      seen.master = createGain.call(this)
      return seen.master
    }
    AudioBufferSourceNode.prototype.start = () => void seen.starts++
    return { seen, sounds: bossParts.createBossSounds({ readVolume: () => seen.volume, startsMuted: true }) }
  })
  const hit = () =>
    rig.evaluate(({ sounds, seen }) => {
      sounds.soundHit()
      return seen.starts
    })
  return { page, rig, hit }
}

test('all nine files load ahead, and a volume set while muted applies afterwards', async () => {
  const { page, rig } = await openSounds()
  const loaded: string[] = []
  page.on('response', response => response.ok() && loaded.push(response.url().split('/').at(-1)!))
  // Now and then the audio thread still puts back the value before.
  const expectGain = (gain: string) =>
    expect.poll(() => rig.evaluate(({ seen }) => seen.master!.gain.value.toFixed(2))).toBe(gain)
  await rig.evaluate(({ sounds }) => sounds.preloadSoundAssets())
  await expectGain('0.00')
  await rig.evaluate(({ sounds }) => sounds.setMuted(false))
  await expectGain('0.15')
  await rig.evaluate(({ sounds }) => sounds.setMuted(true))
  await expectGain('0.00')
  await rig.evaluate(({ sounds, seen }) => {
    seen.volume = 0.5
    sounds.updateMasterVolume()
  })
  await expectGain('0.00')
  await rig.evaluate(({ sounds }) => sounds.setMuted(false))
  await expectGain('0.50')
  await expect.poll(() => loaded.toSorted()).toEqual(readdirSync(FOLDER).toSorted())
})

test('a file that failed is asked for again, and a thousand hits at once are not a thousand sounds', async () => {
  const { page, rig, hit } = await openSounds()
  const refused = new Set<string>()
  await page.route('**/*.wav', route => {
    const address = route.request().url()
    if (refused.has(address)) return route.continue()
    refused.add(address)
    return route.fulfill({ status: 500 })
  })
  await expect.poll(hit).toBeGreaterThan(0)
  const started = await rig.evaluate(async ({ sounds, seen }) => {
    const before = seen.starts
    for (let count = 0; count < 1000; count++) sounds.soundHit()
    await new Promise(resolve => setTimeout(resolve))
    return seen.starts - before
  })
  expect(started).toBeLessThan(10)
})

/** Adds up, on the audio thread, the energy of all that it is given, and tells it when asked. */
const METER = `registerProcessor('meter', class extends AudioWorkletProcessor {
  energy = 0
  constructor() {
    super()
    this.port.onmessage = () => this.port.postMessage(this.energy)
  }
  process([[samples = []]]) {
    for (const sample of samples) this.energy += sample * sample
    return true
  }
})`

test('lets the sound device rest in silence, and the first sound afterwards is heard whole', async () => {
  const page = await openPage(`http://127.0.0.1:${server.port}/images/battle/boss-battle-logo.png`)
  await addBossParts(page)
  await page.mouse.click(1, 1)
  await pauseClock(page)
  const rig = await page.evaluateHandle(async meter => {
    // The pitch as recorded, which is in the middle of those drawn.
    Math.random = () => 0.5
    const sounds = bossParts.createBossSounds({ readVolume: () => 1, startsMuted: false })
    const seen = { context: undefined as AudioContext | undefined, played: 0 }
    const { createGain } = AudioContext.prototype
    let master: GainNode | undefined
    AudioContext.prototype.createGain = function () {
      seen.context = this
      master = createGain.call(this)
      return master
    }
    const { start } = AudioBufferSourceNode.prototype
    AudioBufferSourceNode.prototype.start = function () {
      seen.played += this.buffer!.getChannelData(0).reduce((sum, sample) => sum + sample * sample, 0)
      start.call(this)
    }
    sounds.preloadSoundAssets()
    await seen.context!.audioWorklet.addModule(
      URL.createObjectURL(new Blob([meter], { type: 'text/javascript' })),
    )
    const node = new AudioWorkletNode(seen.context!, 'meter')
    master!.connect(node).connect(seen.context!.destination)
    const heard = () =>
      new Promise<number>(resolve => {
        node.port.onmessage = ({ data }) => resolve(data)
        node.port.postMessage('')
      })
    return { sounds, seen, heard }
  }, METER)
  const state = () => rig.evaluate(({ seen }) => seen.context!.state)
  const shareHeard = () => rig.evaluate(async ({ seen, heard }) => (await heard()) / seen.played)

  await expect.poll(state).toBe('running')
  await page.clock.runFor(10_000)
  await expect.poll(state).toBe('suspended')
  await rig.evaluate(({ sounds }) => sounds.soundHit())
  await expect.poll(shareHeard).toBeCloseTo(1, 3)
  await page.clock.runFor(10_000)
  await expect.poll(state).toBe('suspended')
})
