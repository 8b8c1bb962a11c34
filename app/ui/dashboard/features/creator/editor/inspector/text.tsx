import { useRef } from 'preact/hooks'
import { Button } from '../../../../../shared/controls/button.tsx'
import { FontField } from '../../../../../shared/controls/font-field.tsx'
import { Segmented } from '../../../../../shared/controls/segmented.tsx'
import { Slider } from '../../../../../shared/controls/slider.tsx'
import { TextArea } from '../../../../../shared/controls/text-field.tsx'
import { Group } from './group.tsx'
import type { SectionProps } from './section.ts'
import { Swatches } from './swatches.tsx'

const TOKENS = [
  '{username}',
  '{nickname}',
  '{uniqueId}',
  '{comment}',
  '{giftName}',
  '{giftId}',
  '{repeatCount}',
  '{coins}',
  '{likecount}',
  '{totallikecount}',
  '{eventType}',
]

const TEXT_COLORS = [
  { name: 'White', color: '#ffffff' },
  { name: 'Blush', color: '#ffd6f0' },
  { name: 'Gold', color: '#ffdb8a' },
  { name: 'Mint', color: '#a6f0d8' },
  { name: 'Sky', color: '#c4d8ff' },
  { name: 'Orchid', color: '#fbb8ff' },
  { name: 'Pink', color: '#ff8db3' },
  { name: 'Night', color: '#1a1326' },
]

const ALIGNMENTS = { left: '←', center: '↔', right: '→' }

const STYLES = [
  { key: 'bold', name: 'Bold', face: <b>B</b> },
  { key: 'italic', name: 'Italic', face: <i>I</i> },
  { key: 'stroke', name: 'Stroke', face: 'Stroke' },
  { key: 'shadow', name: 'Shadow', face: 'Shadow' },
] as const

function Content({ layer, updateDeep, eventTokens }: SectionProps) {
  const box = useRef<HTMLDivElement>(null)
  function insert(token: string) {
    const field = box.current!.querySelector('textarea')!
    field.focus()
    field.setRangeText(token, field.selectionStart, field.selectionEnd, 'end')
    field.dispatchEvent(new Event('input'))
  }
  const content = layer.text?.content ?? ''
  const unknown = TOKENS.filter(token => content.includes(token) && !eventTokens.includes(token))
  return (
    <div class="stack" ref={box}>
      <Group label="Tokens">
        <div class="tokens">
          {TOKENS.map(token => {
            const isOffered = eventTokens.includes(token)
            return (
              <button
                type="button"
                key={token}
                class="token"
                title={isOffered ? 'Insert into text' : undefined}
                disabled={!isOffered}
                onClick={() => insert(token)}
              >
                {token}
              </button>
            )
          })}
        </div>
      </Group>
      <TextArea
        label="Text"
        placeholder="{username} just followed!"
        error={unknown.length > 0 ? `This event may leave ${unknown.join(' and ')} empty.` : undefined}
        value={content}
        onChange={content => updateDeep('text', { content })}
      />
    </div>
  )
}

export function TextInspector(props: SectionProps) {
  const {
    layer: { text = {} },
    updateDeep,
  } = props
  return (
    <>
      <Content {...props} />
      <FontField label="Font" value={text.font ?? ''} onChange={font => updateDeep('text', { font })} />
      <Slider
        label="Size"
        min={10}
        max={160}
        unit="px"
        value={text.size || 28}
        onChange={size => updateDeep('text', { size })}
      />
      <div class="alignments">
        <Segmented
          label="Align"
          options={ALIGNMENTS}
          value={text.align ?? 'center'}
          onChange={align => updateDeep('text', { align })}
        />
      </div>
      <Swatches
        swatches={TEXT_COLORS}
        value={text.color}
        fallback="#ffffff"
        onPick={({ color }) => updateDeep('text', { color })}
      />
      <Group label="Style">
        <div class="row spread">
          {STYLES.map(({ key, name, face }) => (
            <Button
              small
              key={key}
              label={name}
              kind={text[key] ? 'primary' : 'plain'}
              pressed={Boolean(text[key])}
              onClick={() => updateDeep('text', { [key]: !text[key] })}
            >
              {face}
            </Button>
          ))}
        </div>
      </Group>
    </>
  )
}
