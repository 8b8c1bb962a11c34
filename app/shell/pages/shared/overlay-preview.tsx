import type { Ref } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { SERVER } from './local-server.ts'

export interface PreviewSource {
  /** Path and query of the overlay page. */
  path: string
  /** The overlay's own size. The page is laid out at it, as on a show, and scaled to the room there is. */
  width: number
  height: number
}

interface OverlayPreviewProps extends PreviewSource {
  title: string
  frame?: Ref<HTMLIFrameElement>
  onLoad?(): void
}

export function OverlayPreview({ path, width, height, title, frame, onLoad }: OverlayPreviewProps) {
  const box = useRef<HTMLDivElement>(null)
  const [scale, setScale] = useState(0)
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setScale(entry!.contentRect.width / width))
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [width])
  return (
    <div class="overlay-preview" ref={box} style={{ '--shape': width / height }}>
      <iframe
        ref={frame}
        src={SERVER + path}
        title={title}
        loading="lazy"
        onLoad={onLoad}
        width={width}
        height={height}
        style={{ transform: `scale(${scale})` }}
      />
    </div>
  )
}
