import './stream-tools.css'
import { Tabs } from '../../../shared/controls/tabs.tsx'
import { TOOLS } from '../../frame/navigation.ts'
import { PanelHead } from '../../frame/panel-head.tsx'
import { Sections } from '../../frame/sections.tsx'
import { activeTool, PanelState, selectTool, usePanel } from '../../frame/shown.ts'

const TABS = TOOLS.map(({ name, label }) => ({ value: name, label }))

export function StreamToolsPanel() {
  const { shown, visits } = usePanel()
  return (
    <div class="stream-tools">
      <PanelHead title="Stream Tools" />
      <Tabs
        label="Stream Tools"
        options={TABS}
        value={activeTool.value}
        onChange={selectTool}
        marks={name => ({ 'data-stream-tools-tab': name })}
      />
      {TOOLS.map(({ name, label }) => (
        <div key={name} role="tabpanel" aria-label={label} hidden={name !== activeTool.value}>
          <PanelState.Provider value={{ shown: shown && name === activeTool.value, visits }}>
            <Sections place={`chattools/${name}`} />
          </PanelState.Provider>
        </div>
      ))}
    </div>
  )
}
