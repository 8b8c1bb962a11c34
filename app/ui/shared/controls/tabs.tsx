import type { TargetedKeyboardEvent } from 'preact'
import { listOptions, type Options } from './options.ts'

interface TabsProps<Value extends string> {
  label: string
  options: Options<NoInfer<Value>>
  value: Value
  onChange(value: Value): void
  /** Further attributes of a tab, by which other parts of the page find it. */
  marks?(value: Value): Record<`data-${string}`, string | boolean | undefined>
}

const STEPS: Record<string, (index: number, count: number) => number> = {
  ArrowRight: (index, count) => (index + 1) % count,
  ArrowLeft: (index, count) => (index + count - 1) % count,
  Home: () => 0,
  End: (_index, count) => count - 1,
}

function moveWithKeys(event: TargetedKeyboardEvent<HTMLElement>) {
  const step = STEPS[event.key]
  if (!step) return
  event.preventDefault()
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]:enabled')]
  const next = tabs[step(tabs.indexOf(event.target as HTMLElement), tabs.length)]
  next?.focus()
  next?.click()
}

/** The strip alone. What a tab shows stands below it, in an element with the role `tabpanel`. */
export function Tabs<Value extends string>({ label, options, value, onChange, marks }: TabsProps<Value>) {
  return (
    <div class="tabs" role="tablist" aria-label={label} onKeyDown={moveWithKeys}>
      {listOptions<Value>(options).map(tab => (
        <button
          {...marks?.(tab.value)}
          type="button"
          role="tab"
          key={tab.value}
          aria-selected={tab.value === value}
          tabIndex={tab.value === value ? 0 : -1}
          disabled={tab.disabled}
          onClick={() => onChange(tab.value)}
        >
          {tab.label}
        </button>
      ))}
    </div>
  )
}
