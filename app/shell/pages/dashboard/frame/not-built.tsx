import { Icon } from '../../shared/icon.tsx'

interface NotBuiltProps {
  title: string
  icon: string
  children: string
}

/** A feature that this build doesn't have says so, in one line, where it will stand. */
export function NotBuilt({ title, icon, children }: NotBuiltProps) {
  return (
    <div class="not-built">
      <Icon address={icon} />
      <h1>{title}</h1>
      <p class="soft">{children}</p>
    </div>
  )
}
