import { signal } from '@preact/signals'
import { createRef } from 'preact'
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks'
import type { PageSettings } from '#contracts/features/settings.ts'
import { OverlayPreview } from '../../../shared/overlay-preview.tsx'
import type { OverlayCard, PreviewHandle } from './card.ts'
import { isUnattended } from './unattended.ts'
import { useNearView } from './use-near-view.ts'

/** What joins a card's preview to its other controls. */
export function createPreviewLink() {
  const frame = createRef<HTMLIFrameElement>()
  const reloads = signal(0)
  const handle: PreviewHandle = {
    tell: message => frame.current?.contentWindow?.postMessage(message, '*'),
    reload: () => void reloads.value++,
  }
  return { frame, reloads, handle }
}

interface CardPreviewProps {
  card: OverlayCard
  settings: PageSettings
  link: ReturnType<typeof createPreviewLink>
}

/** Every page costs a socket and its animations, beside a game and an encoder: out of sight, there is none. */
export function CardPreview({ card, settings, link: { frame, reloads, handle } }: CardPreviewProps) {
  const { query = '', shape, label = 'Preview', onLoading, onLoad, messages } = card.preview
  const box = useRef<HTMLDivElement>(null)
  const isEmpty = !useNearView(box) || isUnattended.value

  useLayoutEffect(() => {
    if (!isEmpty) onLoading?.()
  }, [isEmpty, reloads.value])

  useEffect(() => {
    if (!messages) return
    const hear = ({ source, data }: MessageEvent) => {
      const isOurs = source !== null && source === frame.current?.contentWindow
      if (isOurs && Object.hasOwn(messages, data?.type)) messages[data.type]?.(data)
    }
    addEventListener('message', hear)
    return () => removeEventListener('message', hear)
  }, [messages])

  const corner = typeof label === 'function' ? label() : label
  return (
    <div class="card-preview" ref={box}>
      <OverlayPreview
        {...(typeof shape === 'function' ? shape(settings) : shape)}
        key={reloads.value}
        path={card.path + query}
        title={`${card.name} Preview`}
        empty={isEmpty}
        frame={frame}
        onLoad={() => onLoad?.(handle)}
      />
      {isUnattended.value && <p class="paused">Paused while you are in another window</p>}
      <div class="pills">
        {card.toggle?.read(settings) === false && <span class="pill is-off">Turned off</span>}
        {corner && <span class="pill">{corner}</span>}
      </div>
    </div>
  )
}
