import './stream-tools.css'
import { useContext } from 'preact/hooks'
import icon from '../../../icons/chat-tools.svg'
import { Tabs } from '../../../shared/controls/tabs.tsx'
import { TOOLS, type ToolName } from '../../frame/navigation.ts'
import { NotBuilt } from '../../frame/not-built.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'
import { Modules, Sections, sectionsAt } from '../../frame/sections.tsx'
import { activeTool, PanelState, selectTool, usePanel } from '../../frame/shown.ts'

const TABS = TOOLS.map(({ name, label }) => ({ value: name, label }))

export function StreamToolsPanel() {
  const modules = useContext(Modules)
  const { shown, visits } = usePanel()
  const isBuilt = (name: ToolName) => sectionsAt(modules, `chattools/${name}`).length > 0
  return (
    <div class="stream-tools">
      <PanelHead title="Stream Tools" />
      <Tabs
        label="Stream Tools"
        options={TABS}
        value={activeTool.value}
        onChange={selectTool}
        marks={name => ({ 'data-stream-tools-tab': name, 'data-missing': !isBuilt(name) || undefined })}
      />
      {TOOLS.map(({ name, label }) => (
        <div key={name} role="tabpanel" aria-label={label} hidden={name !== activeTool.value}>
          <PanelState.Provider value={{ shown: shown && name === activeTool.value, visits }}>
            {isBuilt(name) ? (
              <Sections place={`chattools/${name}`} />
            ) : (
              <NotBuilt title={label} icon={icon} />
            )}
          </PanelState.Provider>
        </div>
      ))}
    </div>
  )
}
