import type { Ref } from 'preact'
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { SERVER } from './local-server.ts'

export interface PreviewShape {
  /** The overlay's own size. The page is laid out at it, as on a show, and scaled to the room there is. */
  width: number
  height: number
  /** The part of the page that is shown, where most of it is empty. All of it unless given. */
  view?: { x: number; y: number; width: number; height: number }
}

export interface PreviewSource extends PreviewShape {
  /** Path and query of the overlay page. */
  path: string
}

interface OverlayPreviewProps extends PreviewSource {
  title: string
  /** Keeps its room but holds no page. */
  empty?: boolean
  frame?: Ref<HTMLIFrameElement>
  onLoad?(): void
}

/** By how much something of this width is scaled to fill `box`. */
export function useScale(width: number) {
  const box = useRef<HTMLDivElement>(null)
  const [scale, setScale] = useState(0)
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setScale(entry!.contentRect.width / width))
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [width])
  return { box, scale }
}

export function OverlayPreview({
  path,
  width,
  height,
  title,
  empty,
  frame,
  onLoad,
  ...shape
}: OverlayPreviewProps) {
  const { view = { x: 0, y: 0, width, height } } = shape
  const { box, scale } = useScale(view.width)
  const [loadedPath, setLoadedPath] = useState<string>()
  useLayoutEffect(() => setLoadedPath(undefined), [empty])

  function arrive(): void {
    setLoadedPath(path)
    onLoad?.()
  }

  return (
    <div class="overlay-preview" ref={box} style={{ '--shape': view.width / view.height }}>
      {!empty && (
        <iframe
          ref={frame}
          src={SERVER + path}
          title={title}
          tabIndex={-1}
          onLoad={arrive}
          width={width}
          height={height}
          style={{ transform: `scale(${scale}) translate(${-view.x}px, ${-view.y}px)` }}
        />
      )}
      {!empty && loadedPath !== path && (
        <span class="preview-loading">
          <span class="spinner" />
        </span>
      )}
    </div>
  )
}
