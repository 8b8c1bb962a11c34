import {
  ALIASES,
  DEFAULT_FONT_ID,
  FALLBACK_FAMILY,
  FONTS,
  type Font,
  type ResolvedFont,
  resolveFont,
} from '#contracts/fonts.ts'
import { element } from './element.ts'

/** What a stored value looks like: mostly ids, in some sections family names. */
type ValueMode = 'id' | 'family'

const SAMPLE_TEXT = 'Aa Zintra'
const googleCssPath = '/shared/font-registry.css'

const storedValue = (font: Font, mode: ValueMode = 'id') => (mode === 'family' ? font.family : font.id)

export function options({ value }: { value?: ValueMode } = {}) {
  return FONTS.map(font => {
    const { id, name, family, cssFamily, defaultWeight } = resolveFont(font.id)
    return { id, value: storedValue(font, value), label: name, family, cssFamily, defaultWeight }
  })
}

interface SelectOptions {
  selected?: unknown
  value?: ValueMode
  preferredFallbackId?: string
}

function populateSelect(
  select: HTMLSelectElement | null,
  { selected, value, preferredFallbackId }: SelectOptions = {},
): string {
  const font = resolveFont(selected, preferredFallbackId)
  if (!select) return font.id
  const current = storedValue(font, value)
  select.replaceChildren(
    ...options({ value }).map(row => new Option(row.label, row.value, false, row.value === current)),
  )
  return current
}

interface PickerOptions extends SelectOptions {
  /** The form field that holds the value; it becomes hidden and fires `input` and `change` at every pick. */
  input?: HTMLInputElement
  inputId?: string
  key?: string
}

let unnamedFields = 0

export function renderPicker(
  container: Element | null,
  { input, inputId, key = 'font', selected, value = 'id', preferredFallbackId }: PickerOptions = {},
): ResolvedFont | undefined {
  if (!container) return undefined
  const field = input ?? (inputId ? (document.getElementById(inputId) as HTMLInputElement | null) : null)
  const font = resolveFont(selected ?? field?.value, preferredFallbackId)
  if (field) {
    // The picker finds its field by id.
    field.id ||= `zintra-font-field-${++unnamedFields}`
    field.type = 'hidden'
    field.dataset.key = key
    field.value = storedValue(font, value)
  }

  const picker = element('div', 'zintra-font-picker', pickerButton(font), pickerMenu(font, value))
  picker.dataset.fontPicker = ''
  picker.dataset.valueMode = value
  picker.dataset.inputId = field?.id ?? ''
  container.replaceChildren(picker)
  wirePicker(picker)
  return font
}

function sampleIn(font: ResolvedFont, className: string): HTMLElement {
  const sample = element('span', className, SAMPLE_TEXT)
  sample.style.fontFamily = font.cssFamily
  sample.style.fontWeight = String(font.defaultWeight)
  return sample
}

function currentFont(font: ResolvedFont): Node[] {
  const name = element('span', 'zintra-font-picker__name', font.name)
  name.dataset.fontCurrentName = ''
  const sample = sampleIn(font, 'zintra-font-picker__sample')
  sample.dataset.fontCurrentSample = ''
  return [name, sample]
}

function pickerButton(font: ResolvedFont): HTMLElement {
  const button = element(
    'button',
    'zintra-font-picker__button',
    element('span', 'zintra-font-picker__current', ...currentFont(font)),
    element('span', 'zintra-font-picker__chevron', 'v'),
  )
  button.type = 'button'
  button.ariaHasPopup = 'listbox'
  button.ariaExpanded = 'false'
  return button
}

function pickerMenu(current: ResolvedFont, mode: ValueMode): HTMLElement {
  const rows = FONTS.map(row => {
    const font = resolveFont(row.id)
    const option = element(
      'button',
      'zintra-font-picker__option',
      element('span', 'zintra-font-picker__option-name', font.name),
      sampleIn(font, 'zintra-font-picker__option-sample'),
    )
    option.type = 'button'
    option.role = 'option'
    option.dataset.fontValue = storedValue(font, mode)
    option.ariaSelected = String(font.id === current.id)
    return option
  })
  const menu = element('div', 'zintra-font-picker__menu', ...rows)
  menu.role = 'listbox'
  return menu
}

const buttonOf = (picker: Element) => picker.querySelector<HTMLElement>('.zintra-font-picker__button')!
const optionsOf = (picker: Element) => [
  ...picker.querySelectorAll<HTMLElement>('.zintra-font-picker__option'),
]

function setOpen(picker: Element, open: boolean): void {
  picker.classList.toggle('is-open', open)
  buttonOf(picker).ariaExpanded = String(open)
}

function closeOthers(kept: Node): void {
  for (const picker of document.querySelectorAll('.zintra-font-picker.is-open')) {
    if (!picker.contains(kept)) setOpen(picker, false)
  }
}

// One listener for all pickers: forms are drawn again and again, and each time with new ones.
document.addEventListener('click', event => closeOthers(event.target as Node))

function updatePicker(picker: HTMLElement | null, value: unknown): void {
  if (!picker) return
  const font = resolveFont(value)
  const selected = storedValue(font, picker.dataset.valueMode as ValueMode | undefined)
  const field = document.getElementById(picker.dataset.inputId ?? '') as HTMLInputElement | null
  if (field) field.value = selected
  picker.querySelector('.zintra-font-picker__current')!.replaceChildren(...currentFont(font))
  for (const option of optionsOf(picker)) option.ariaSelected = String(option.dataset.fontValue === selected)
  field?.dispatchEvent(new Event('input', { bubbles: true }))
  field?.dispatchEvent(new Event('change', { bubbles: true }))
  picker.dispatchEvent(
    new CustomEvent('zintra-font-change', { bubbles: true, detail: { value: selected, font } }),
  )
}

function wirePicker(picker: HTMLElement | null): void {
  if (!picker || picker.dataset.wired) return
  picker.dataset.wired = 'true'
  const button = buttonOf(picker)
  const rows = optionsOf(picker)
  const close = () => {
    setOpen(picker, false)
    button.focus()
  }

  button.addEventListener('click', () => setOpen(picker, !picker.classList.contains('is-open')))
  button.addEventListener('keydown', event => {
    if (!['Enter', ' ', 'ArrowDown'].includes(event.key)) return
    event.preventDefault()
    closeOthers(picker)
    setOpen(picker, true)
    rows.find(row => row.ariaSelected === 'true')?.focus()
  })
  rows.forEach((row, index) => {
    row.addEventListener('click', () => {
      updatePicker(picker, row.dataset.fontValue)
      close()
    })
    row.addEventListener('keydown', event => {
      const action = {
        Escape: close,
        ArrowDown: () => rows[index + 1]?.focus(),
        ArrowUp: () => rows[index - 1]?.focus(),
      }[event.key]
      if (!action) return
      event.preventDefault()
      action()
    })
  })
}

function injectFontStylesheet(address = googleCssPath): void {
  const links = document.head.querySelectorAll<HTMLLinkElement>('link[data-zintra-fonts]')
  if ([...links].some(link => link.getAttribute('href') === address)) return
  const link = element('link')
  link.rel = 'stylesheet'
  link.href = address
  link.dataset.zintraFonts = 'true'
  document.head.append(link)
}

export const ZintraFonts = {
  DEFAULT_FONT_ID,
  FALLBACK_FAMILY,
  FONTS,
  ALIASES,
  SAMPLE_TEXT,
  googleCssPath,
  resolve: resolveFont,
  options,
  populateSelect,
  renderPicker,
  wirePicker,
  updatePicker,
  injectFontStylesheet,
}
Object.assign(window, { ZintraFonts })
