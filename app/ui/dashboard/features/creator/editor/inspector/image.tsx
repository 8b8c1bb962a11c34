import { signal } from '@preact/signals'
import type { TargetedEvent } from 'preact'
import { useRef, useState } from 'preact/hooks'
import type { LayerImage } from '#contracts/features/creator.ts'
import { mediaUrlForImage } from '#overlay/shared/creator/draw-layer.ts'
import { Button } from '../../../../../shared/controls/button.tsx'
import { Glyph } from '../../../../../shared/controls/glyph.tsx'
import { Segmented } from '../../../../../shared/controls/segmented.tsx'
import { SERVER } from '../../../../../shared/local-server.ts'
import { uploadPicture } from '../upload-picture.ts'
import { Group } from './group.tsx'
import type { SectionProps } from './section.ts'
import { ACCEPTED_IMAGES } from './upload-check.ts'

const SHAPES = { circle: 'Circle', squircle: 'Squircle', rect: 'Rect' }
const NO_FILE: LayerImage = { mediaId: '', name: '', url: '' }

export function PictureShape({ layer, updateDeep }: SectionProps) {
  return (
    <Segmented
      label="Shape"
      options={SHAPES}
      value={layer.image?.shape ?? 'circle'}
      onChange={shape => updateDeep('image', { shape })}
    />
  )
}

interface Upload {
  /** Why it failed; none while it is under way. */
  error?: string
}

/** The last upload of each layer, which goes on while another layer is selected. None once it has its picture. */
const uploads = signal<ReadonlyMap<string, Upload>>(new Map())

function setUpload(layerId: string, upload?: Upload): void {
  const next = new Map(uploads.value)
  if (upload) next.set(layerId, upload)
  else next.delete(layerId)
  uploads.value = next
}

function PictureUpload({ layer, updateDeep }: SectionProps) {
  const picker = useRef<HTMLInputElement>(null)
  const [isDropTarget, setDropTarget] = useState(false)
  const upload = uploads.value.get(layer.id)
  const isUploading = upload !== undefined && upload.error === undefined
  const address = mediaUrlForImage(layer.image, SERVER)
  const isGif = layer.type === 'gif'

  async function uploadMedia(file: File | undefined) {
    const mine: Upload = {}
    const isLast = () => uploads.value.get(layer.id) === mine
    setUpload(layer.id, mine)
    try {
      const image = await uploadPicture(file)
      if (!isLast()) return
      updateDeep('image', image)
      setUpload(layer.id)
    } catch (error) {
      if (isLast()) setUpload(layer.id, { error: (error as Error).message })
    }
  }

  function choose({ currentTarget: input }: TargetedEvent<HTMLInputElement>) {
    void uploadMedia(input.files?.[0])
    // Or the same file could not be chosen twice.
    input.value = ''
  }

  const dropZone = {
    onClick: () => picker.current?.click(),
    onDragLeave: () => setDropTarget(false),
    onDragOver(event: DragEvent) {
      event.preventDefault()
      setDropTarget(true)
    },
    onDrop(event: DragEvent) {
      event.preventDefault()
      setDropTarget(false)
      void uploadMedia(event.dataTransfer?.files[0])
    },
  }

  const title = address ? layer.image?.name || 'Uploaded media' : 'Drop file or click to upload'
  return (
    <Group label={isGif ? 'GIF' : 'Image / GIF'} error={upload?.error}>
      <div class="upload-zone takes-files" data-drop-target={isDropTarget || undefined} {...dropZone}>
        {address ? <img src={address} alt="" draggable={false} /> : <Glyph name="upload" />}
        <b>{isUploading ? 'Uploading...' : title}</b>
        <span class="hint">{isGif ? 'GIF up to 10MB' : 'PNG, JPG, WEBP up to 5MB · GIF up to 10MB'}</span>
      </div>
      <div class="row spread">
        <Button small busy={isUploading} onClick={dropZone.onClick}>
          {address ? 'Replace file' : 'Choose file'}
        </Button>
        {address && (
          <Button small disabled={isUploading} onClick={() => updateDeep('image', NO_FILE)}>
            Remove
          </Button>
        )}
      </div>
      <input ref={picker} type="file" hidden accept={ACCEPTED_IMAGES} onChange={choose} />
    </Group>
  )
}

export function ImageInspector(props: SectionProps) {
  return (
    <>
      <PictureShape {...props} />
      <PictureUpload {...props} />
    </>
  )
}
