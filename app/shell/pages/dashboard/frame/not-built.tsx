import { Icon } from '../../shared/icon.tsx'

/** A panel or tab that no feature fills says so. */
export function NotBuilt({ title, icon }: { title: string; icon: string }) {
  return (
    <div class="not-built">
      <Icon address={icon} />
      <h1>{title}</h1>
      <p class="soft">This part of Zintra is not in this build yet.</p>
    </div>
  )
}
