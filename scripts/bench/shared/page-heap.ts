import type { Page } from 'playwright-core'

/**
 * The browser notes every request and message for whoever is attached to a page. On a show nobody is. It also notes the
 * latest frames that were slow, of which a busy machine has more.
 */
const NOTES =
  /NetworkResourcesData|blink::ConsoleMessage|blink::SourceLocation|ScriptTimingInfo|TaskAttributionTiming|Performance(Script|LongTask|LongAnimationFrame)Timing/

interface HeapSnapshot {
  snapshot: { meta: { node_fields: string[] } }
  /** The fields of one object after those of the other. */
  nodes: number[]
  strings: string[]
}

/** Or the heap would swing by a third with what happens to be on its way in or out. */
export async function finishAnimations(page: Page): Promise<void> {
  // The end of one often starts the next.
  for (let round = 0; round < 3; round++) {
    await page.evaluate(() => {
      for (const animation of document.getAnimations()) {
        if (animation.effect?.getComputedTiming().endTime !== Infinity) animation.finish()
      }
    })
    // The page hears of their end with its next real frame.
    await page.screenshot({ timeout: 0 })
  }
}

/** The bytes that a page holds, its elements included. */
async function heap(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page)
  let text = ''
  devtools.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => {
    text += chunk
  })
  await devtools.send('HeapProfiler.takeHeapSnapshot', { exposeInternals: true })
  await devtools.detach()

  const { snapshot, nodes, strings }: HeapSnapshot = JSON.parse(text)
  const fields = snapshot.meta.node_fields
  const [name, size] = [fields.indexOf('name'), fields.indexOf('self_size')]
  let bytes = 0
  for (let node = 0; node < nodes.length; node += fields.length) {
    if (!NOTES.test(strings[nodes[node + name]!]!)) bytes += nodes[node + size]!
  }
  return bytes
}

/** Rows that have left a page can outlast a collection or two, and are up to a tenth of its heap. */
export async function liveHeap(page: Page): Promise<number> {
  let before = Infinity
  let bytes = await heap(page)
  while (bytes < before) {
    before = bytes
    bytes = await heap(page)
  }
  return bytes
}
