import { type GiftFilters, NO_FILTERS } from './use-gifts.ts'

const SORTS = {
  coin_asc: 'Value Ascending',
  coin_desc: 'Value Descending',
  name_asc: 'Name A-Z',
  recent_seen: 'Recently Seen',
  recent_updated: 'Recently Updated',
}

const SOURCES = {
  '': 'All Gifts',
  full_catalog: 'Full Catalog',
  seen: 'Seen Here',
  seeded: 'Starter Gifts',
  missing_image: 'Missing Art',
}

interface ChoiceProps {
  label: string
  options: Record<string, string>
  value: string
  onChange(value: string): void
}

function Choice({ label, options, value, onChange }: ChoiceProps) {
  return (
    <select
      class="field"
      aria-label={label}
      value={value}
      onChange={event => onChange(event.currentTarget.value)}
    >
      {Object.entries(options).map(([option, text]) => (
        <option value={option} key={option}>
          {text}
        </option>
      ))}
    </select>
  )
}

interface GiftFiltersProps {
  filters: GiftFilters
  onChange(filters: GiftFilters): void
}

export function GiftFilterBar({ filters, onChange }: GiftFiltersProps) {
  return (
    <div class="gift-filters">
      <input
        class="field"
        type="search"
        aria-label="Search"
        placeholder="Search gift name, ID, or coin count"
        value={filters.q}
        onInput={event => onChange({ ...filters, q: event.currentTarget.value })}
      />
      <Choice
        label="Sort"
        options={SORTS}
        value={filters.sort}
        onChange={sort => onChange({ ...filters, sort })}
      />
      <Choice
        label="Show"
        options={SOURCES}
        value={filters.source}
        onChange={source => onChange({ ...filters, source })}
      />
      {/* New ones each time: the gifts load again even when nothing was filtered. */}
      <button type="button" class="button quiet" onClick={() => onChange({ ...NO_FILTERS })}>
        Clear Filters
      </button>
    </div>
  )
}
