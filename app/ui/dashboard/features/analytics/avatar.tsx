import { useEffect, useState } from 'preact/hooks'
import type { Supporter } from '#contracts/features/analytics.ts'
import { KEY_HEADERS, SERVER } from '../../../shared/local-server.ts'
import { nameOf } from './wording.ts'

/** Fetched, because an `img` can't show the window's key. */
async function fetchAvatar(id: string, signal: AbortSignal): Promise<Blob | undefined> {
  const response = await fetch(`${SERVER}/analytics/avatar/${encodeURIComponent(id)}`, {
    headers: KEY_HEADERS,
    signal,
  })
  return response.ok ? response.blob() : undefined
}

export function Avatar({ supporter }: { supporter: Supporter }) {
  const { id, hasAvatar } = supporter
  const [picture, setPicture] = useState('')
  useEffect(() => {
    if (!hasAvatar) return
    const left = new AbortController()
    let address = ''
    fetchAvatar(id, left.signal).then(
      blob => {
        if (!blob || left.signal.aborted) return
        address = URL.createObjectURL(blob)
        setPicture(address)
      },
      () => setPicture(''),
    )
    return () => {
      left.abort()
      URL.revokeObjectURL(address)
    }
  }, [id, hasAvatar])

  const [initial = '?'] = nameOf(supporter)
  return (
    <span class="stats-avatar" aria-hidden="true">
      {picture && hasAvatar ? <img src={picture} alt="" /> : initial.toUpperCase()}
    </span>
  )
}
