import { badge } from './status.ts'

export function StatusBlock() {
  const { tone, label, meta } = badge.value
  return (
    <div class="status-block" data-tone={tone} role="status">
      <i class="dot" />
      <strong>{label}</strong>
      <p>{meta}</p>
    </div>
  )
}
