import { useEffect, useState } from 'preact/hooks'
import { choice } from '#contracts/readers.ts'
import { Segmented } from '../../../../../shared/controls/segmented.tsx'
import { Slider } from '../../../../../shared/controls/slider.tsx'
import { toast } from '../../../../../shared/controls/toast.ts'
import { createPreview } from '../../../sound-library/preview.ts'
import { isSoundDeleted } from '../deleted-sound.ts'
import { volumePercent } from '../layer-tables.ts'
import { LayerTile } from '../layer-tile.tsx'
import { Group } from './group.tsx'
import type { SectionProps } from './section.ts'
import { SavedSounds, SearchSounds, type SourceProps, UploadSound } from './sound-sources.tsx'

const SOURCE_NAMES = { saved: 'Saved', search: 'Search', upload: 'Upload' }

export function AudioInspector({ layer, updateDeep }: SectionProps) {
  const { audio } = layer
  const [source, setSource] = useState(choice(audio?.source, ['search', 'upload'], 'saved'))
  const [preview] = useState(() => createPreview(() => toast('Could not play that sound preview.', 'error')))
  useEffect(() => preview.stop, [])
  const volume = volumePercent(layer)
  const sourceProps: SourceProps = {
    audio,
    onPick: picked => updateDeep('audio', picked),
    onPreview: address => preview.play(address, volume),
    onAdded: () => setSource('saved'),
  }

  function assigned() {
    if (isSoundDeleted(audio)) return ['Sound deleted', 'Pick another one, or this layer stays silent.']
    if (audio?.id || audio?.url) return [audio.name || 'Untitled sound', `${volume}% volume`]
    return ['No sound assigned', 'Pick a saved sound to assign it to this layer.']
  }

  const [name, note] = assigned()

  function chooseSource(next: typeof source) {
    setSource(next)
    updateDeep('audio', { source: next })
  }

  function setVolume(percent: number) {
    preview.setVolume(percent)
    updateDeep('audio', { volume: percent / 100 })
  }

  return (
    <>
      <Group label="Assigned sound">
        <div class="assigned-sound">
          <LayerTile type="audio" />
          <b>{name}</b>
          <span class="hint">{note}</span>
        </div>
      </Group>
      <Segmented label="Source" options={SOURCE_NAMES} value={source} onChange={chooseSource} />
      {source === 'saved' && <SavedSounds {...sourceProps} />}
      {/* Only hidden, so that its results are still there after one of them was saved. */}
      <div class="stack" hidden={source !== 'search'}>
        <SearchSounds {...sourceProps} />
      </div>
      {source === 'upload' && <UploadSound {...sourceProps} />}
      <Slider label="Volume" min={0} max={100} value={volume} onChange={setVolume} />
    </>
  )
}
