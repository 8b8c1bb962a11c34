import { Button } from '../../../shared/controls/button.tsx'
import { Select } from '../../../shared/controls/select.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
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

interface GiftFiltersProps {
  filters: GiftFilters
  onChange(filters: GiftFilters): void
}

export function GiftFilterBar({ filters, onChange }: GiftFiltersProps) {
  return (
    <div class="gift-filters">
      <TextField
        hideLabel
        type="search"
        label="Search"
        placeholder="Search gift name, ID, or coin count"
        value={filters.q}
        onChange={q => onChange({ ...filters, q })}
      />
      <Select
        hideLabel
        label="Sort"
        options={SORTS}
        value={filters.sort}
        onChange={sort => onChange({ ...filters, sort })}
      />
      <Select
        hideLabel
        label="Show"
        options={SOURCES}
        value={filters.source}
        onChange={source => onChange({ ...filters, source })}
      />
      {/* New ones each time: the gifts load again even when nothing was filtered. */}
      <Button kind="quiet" onClick={() => onChange({ ...NO_FILTERS })}>
        Clear Filters
      </Button>
    </div>
  )
}
