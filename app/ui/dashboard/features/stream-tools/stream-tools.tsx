import './stream-tools.css'
import { useCallback, useContext } from 'preact/hooks'
import { Tabs } from '../../../shared/controls/tabs.tsx'
import { ShowPlace } from '../../../shared/unsaved-draft.ts'
import { TOOLS } from '../../frame/navigation.ts'
import { PanelHead } from '../../frame/panel-head.tsx'
import { Sections } from '../../frame/sections.tsx'
import { activeTool, PanelState, selectTool, usePanel } from '../../frame/shown.ts'

const TABS = TOOLS.map(({ name, label }) => ({ value: name, label }))

function Tool({ name, label }: (typeof TOOLS)[number]) {
  const { shown, visits } = usePanel()
  const showPanel = useContext(ShowPlace)
  const isActive = name === activeTool.value
  const show = useCallback(() => {
    selectTool(name)
    showPanel()
  }, [name, showPanel])
  return (
    <div role="tabpanel" aria-label={label} hidden={!isActive}>
      <PanelState.Provider value={{ shown: shown && isActive, visits }}>
        <ShowPlace.Provider value={show}>
          <Sections place={`chattools/${name}`} />
        </ShowPlace.Provider>
      </PanelState.Provider>
    </div>
  )
}

export function StreamToolsPanel() {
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
      {TOOLS.map(tool => (
        <Tool key={tool.name} {...tool} />
      ))}
    </div>
  )
}
