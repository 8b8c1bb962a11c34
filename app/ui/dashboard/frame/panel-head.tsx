import type { ComponentChildren } from 'preact'

interface PanelHeadProps {
  title: string
  text?: string
  /** What the panel as a whole can do. */
  children?: ComponentChildren
}

export function PanelHead({ title, text, children }: PanelHeadProps) {
  return (
    <header class="panel-head">
      <div>
        <h1>{title}</h1>
        {text && <p class="soft">{text}</p>}
      </div>
      {children}
    </header>
  )
}
