import { useState } from 'preact/hooks'
import type { CatalogGift } from '#contracts/features/catalog.ts'
import {
  GIFT_RULE_SECONDS,
  MAX_GIFT_RULES,
  MAX_GIFTS_IN_RULE,
  type TimerGiftRule,
} from '#contracts/settings/timer-overlay.ts'
import { Button, IconButton } from '../../shared/controls/button.tsx'
import { NumberField } from '../../shared/controls/number-field.tsx'
import { toast } from '../../shared/controls/toast.ts'
import { Switch } from '../../shared/controls/toggles.tsx'
import { GiftPicker } from '../../shared/gift-picker/gift-picker.tsx'
import { Entry, NO_SECONDS, Section, type SectionProps } from './section.tsx'

const NO_TARGET = -1

function problemOf({ gifts, seconds }: TimerGiftRule): string | undefined {
  if (gifts.length === 0) return 'Pick a gift'
  return seconds === 0 ? NO_SECONDS : undefined
}

export function GiftBoxes({ config, change }: SectionProps) {
  const boxes = config.giftRules
  /** The box that picked gifts go into. Until there has been one, no search is shown. */
  const [target, setTarget] = useState<number>()
  const [search, setSearch] = useState('')
  const usedIds = boxes.flatMap(box => box.gifts.map(gift => gift.id))

  function edit(index: number, patch: Partial<TimerGiftRule>): void {
    change({ giftRules: boxes.map((box, at) => (at === index ? { ...box, ...patch } : box)) })
  }

  function add(): void {
    change({ giftRules: [...boxes, { gifts: [], seconds: 60 }] })
    setTarget(boxes.length)
  }

  function remove(index: number): void {
    change({ giftRules: boxes.filter((_, at) => at !== index) })
    if (target !== undefined && index <= target) setTarget(index === target ? NO_TARGET : target - 1)
  }

  function pick(index: number, { giftId: id, name }: CatalogGift): void {
    const gifts = boxes[index]?.gifts
    if (!gifts) toast('Add a gift box first. Then pick gifts for it.', 'warning')
    else if (gifts.length === MAX_GIFTS_IN_RULE) toast('This box is full. Add another one.', 'warning')
    else if (!usedIds.includes(id)) edit(index, { gifts: [...gifts, { id, name: name || id }] })
  }

  return (
    <Section title="Special gifts">
      <Switch
        label="Other gifts add time for each coin"
        hint="Turn this off and only the gifts below add time."
        value={config.otherGiftsCount}
        onChange={otherGiftsCount => change({ otherGiftsCount })}
      />
      {boxes.map((box, index) => (
        <Entry
          key={index}
          name={`Gift box ${index + 1}`}
          problem={problemOf(box)}
          isTarget={index === target}
        >
          <div class="entry-line">
            <Button kind={index === target ? 'tinted' : 'plain'} onClick={() => setTarget(index)}>
              {index === target ? 'Pick gifts below' : 'Add gifts to this box'}
            </Button>
            <NumberField
              label="Seconds for each gift"
              hideLabel
              unit="s"
              min={-GIFT_RULE_SECONDS}
              max={GIFT_RULE_SECONDS}
              step={0.001}
              whenEmpty={0}
              value={box.seconds}
              onChange={seconds => edit(index, { seconds })}
            />
            <IconButton kind="quiet" once icon="remove" label="Remove" onClick={() => remove(index)} />
          </div>
          <div class="pills">
            {box.gifts.map(gift => (
              <span class="pill" key={gift.id}>
                <span>{gift.name}</span>
                <IconButton
                  kind="quiet"
                  small
                  once
                  icon="close"
                  label={`Remove ${gift.name}`}
                  onClick={() => edit(index, { gifts: box.gifts.filter(other => other !== gift) })}
                />
              </span>
            ))}
          </div>
        </Entry>
      ))}
      <Button once icon="add" disabled={boxes.length >= MAX_GIFT_RULES} onClick={add}>
        Add a gift box
      </Button>
      {target !== undefined && (
        <GiftPicker
          label="Search for a gift"
          hideLabel
          placeholder="Search for a gift"
          text={search}
          pickedIds={usedIds}
          onType={setSearch}
          onPick={gift => pick(target, gift)}
        />
      )}
      <p class="hint">
        Each gift adds the seconds you set, no matter how many coins it costs. A gift can be in only one box.
      </p>
    </Section>
  )
}
