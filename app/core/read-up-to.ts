/** Far more than any service has to tell us. Packed, a few kilobytes can hold gigabytes. */
const MAX_TEXT_BYTES = 8 * 1024 * 1024

/** The body, or nothing when it is above the limit. Counts while it reads: a server need not say how much it sends. */
export async function readUpTo(response: Response, limit: number): Promise<Buffer | undefined> {
  if (Number(response.headers.get('content-length')) > limit) return undefined
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of response.body ?? []) {
    size += chunk.length
    if (size > limit) return undefined
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

/** In place of `response.text()`, which would read on for as long as a server sends. */
export async function readText(response: Response): Promise<string> {
  const bytes = await readUpTo(response, MAX_TEXT_BYTES)
  if (!bytes) throw new Error('the answer is too large')
  return new TextDecoder().decode(bytes)
}

/** In place of `response.json()`, and as trusting: the caller says what it expects. */
export const readJson = async <Answer = unknown>(response: Response): Promise<Answer> =>
  JSON.parse(await readText(response))
