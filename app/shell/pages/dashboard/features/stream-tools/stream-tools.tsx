import './stream-tools.css'
import { useRef, useState } from 'preact/hooks'
import icon from '../../../icons/chat-tools.svg'
import { NotBuilt } from '../../frame/not-built.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'

/** A tool is a tab and what it shows. The name is remembered and marks the tab for other parts of the page. */
const TOOLS = [
  {
    name: 'sounds',
    label: 'Sound Alerts',
    missing: 'Sounds for gifts, follows and more are not in this build yet.',
  },
  {
    name: 'soundboard',
    label: 'Soundboard',
    missing: 'Sound pads with shortcuts are not in this build yet.',
  },
  {
    name: 'keystrokes',
    label: 'Simulated Keystrokes',
    missing: 'Viewers pressing keys in your game is not in this build yet.',
  },
  {
    name: 'follow',
    label: 'Follow Thank You',
    missing: 'Thanking followers in chat is not in this build yet.',
  },
  {
    name: 'commands',
    label: 'Custom Commands',
    missing: 'Your own chat commands are not in this build yet.',
  },
  { name: 'socials', label: 'Socials', missing: 'Your social accounts on stream are not in this build yet.' },
] as const

const REMEMBERED_TAB = 'zintra.streamTools.activeTab'

const STEPS: Record<string, (index: number) => number> = {
  ArrowRight: index => (index + 1) % TOOLS.length,
  ArrowLeft: index => (index + TOOLS.length - 1) % TOOLS.length,
  Home: () => 0,
  End: () => TOOLS.length - 1,
}

export function StreamToolsPanel() {
  const [selected, setSelected] = useState(() => {
    const remembered = TOOLS.findIndex(tool => tool.name === localStorage.getItem(REMEMBERED_TAB))
    return Math.max(0, remembered)
  })
  const strip = useRef<HTMLDivElement>(null)
  const tool = TOOLS[selected]!

  function select(index: number) {
    setSelected(index)
    localStorage.setItem(REMEMBERED_TAB, TOOLS[index]!.name)
  }

  function moveWithKeys(event: KeyboardEvent) {
    const step = STEPS[event.key]
    if (!step) return
    event.preventDefault()
    const next = step(selected)
    select(next)
    strip.current?.querySelectorAll<HTMLElement>('[role=tab]')[next]?.focus()
  }

  return (
    <>
      <PanelHead title="Stream Tools" />
      <div class="tabs" role="tablist" aria-label="Stream Tools" ref={strip} onKeyDown={moveWithKeys}>
        {TOOLS.map(({ name, label }, index) => (
          <button
            type="button"
            role="tab"
            key={name}
            data-stream-tools-tab={name}
            data-missing
            aria-selected={index === selected}
            tabIndex={index === selected ? 0 : -1}
            onClick={() => select(index)}
          >
            {label}
          </button>
        ))}
      </div>
      <div role="tabpanel" aria-label={tool.label}>
        <NotBuilt title={tool.label} icon={icon}>
          {tool.missing}
        </NotBuilt>
      </div>
    </>
  )
}
