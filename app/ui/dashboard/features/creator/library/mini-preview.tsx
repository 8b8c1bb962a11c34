import { useLayoutEffect, useRef } from 'preact/hooks'
import { type CreatorItem, type CreatorLayer, isWebhookItem } from '#contracts/features/creator.ts'
import { drawnLayers, renderLayer } from '#overlay/shared/creator/draw-layer.ts'
import { Glyph } from '../../../../shared/controls/glyph.tsx'
import { SERVER } from '../../../../shared/local-server.ts'
import { webhookTriggerText } from './texts.ts'

function MiniStage({ layers }: { layers: CreatorLayer[] }) {
  const stage = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const drawn = drawnLayers(layers).map(layer => renderLayer(layer, { view: 'thumbnail', server: SERVER }))
    stage.current!.replaceChildren(...drawn)
  }, [layers])
  return <span ref={stage} class="mini-stage cv-stage" />
}

/** A still picture of an item. */
export function MiniPreview({ item }: { item: CreatorItem }) {
  if (isWebhookItem(item))
    return (
      <span class="mini-note">
        <Glyph name="link" />
        <b>Webhook</b>
        <span>{webhookTriggerText(item.trigger)}</span>
      </span>
    )
  if (drawnLayers(item.layers).length === 0) return <span class="mini-note">No visual layers</span>
  return <MiniStage layers={item.layers} />
}
