import { useEffect, useRef, useState } from 'preact/hooks'
import type { CatalogGift, GiftQuery } from '#contracts/features/catalog.ts'
import { ask } from '../local-server.ts'

const TYPING_PAUSE_MS = 220

/** The gifts of the last answer stay until the next, so that the list doesn't blink at every keystroke. */
export function useGiftSearch(query: GiftQuery) {
  const [found, setFound] = useState<CatalogGift[] | 'loading' | 'failed'>('loading')
  const [attempt, setAttempt] = useState(0)
  const lastText = useRef(query.q)

  useEffect(() => {
    const overtaken = new AbortController()
    async function search() {
      const answer = await ask('GET /catalog/tiktok-gifts', query, { signal: overtaken.signal }).catch(
        () => null,
      )
      if (!overtaken.signal.aborted) setFound(answer?.gifts ?? 'failed')
    }
    const timer = setTimeout(search, query.q === lastText.current ? 0 : TYPING_PAUSE_MS)
    lastText.current = query.q
    return () => {
      clearTimeout(timer)
      overtaken.abort()
    }
  }, [JSON.stringify(query), attempt])

  function retry() {
    setFound('loading')
    setAttempt(attempt + 1)
  }

  return { found, retry }
}
