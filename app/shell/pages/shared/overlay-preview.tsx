import type { Ref } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { SERVER } from './local-server.ts'

/** Overlays are laid out for a whole scene, so the frame keeps that size and is scaled to the room it has. */
const SCENE = { width: 1280, height: 720 }

interface OverlayPreviewProps {
  /** Path and query of the overlay page. */
  path: string
  title: string
  frame?: Ref<HTMLIFrameElement>
  onLoad?(): void
}

export function OverlayPreview({ path, title, frame, onLoad }: OverlayPreviewProps) {
  const box = useRef<HTMLDivElement>(null)
  const [scale, setScale] = useState(0)
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setScale(entry!.contentRect.width / SCENE.width))
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <div class="overlay-preview" ref={box}>
      <iframe
        ref={frame}
        src={SERVER + path}
        title={title}
        loading="lazy"
        onLoad={onLoad}
        width={SCENE.width}
        height={SCENE.height}
        style={{ transform: `scale(${scale})` }}
      />
    </div>
  )
}
