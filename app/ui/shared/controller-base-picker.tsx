import { CONTROLLERS } from '#contracts/controller/controllers.ts'
import type { ControllerType } from '#contracts/settings/controller-overlay.ts'
import { type Preset, PresetField } from './controls/preset-field.tsx'
import { SERVER } from './local-server.ts'

/** The overlay's own art, in its own colours. `viewBox` frames it alike for all three. */
function tile(type: ControllerType, label: string, viewBox: string): Preset {
  const art = Object.values(CONTROLLERS[type].layout.runtime.stockAssets).filter(asset => !asset.hiddenBase)
  const picture = (
    <>
      <rect width="100" height="70" fill="var(--z-line-strong)" />
      <svg viewBox={viewBox} x="5" y="4" width="90" height="62" aria-hidden="true">
        {art.map(({ href, x, y, width, height }) => (
          <image key={href} href={SERVER + href} x={x} y={y} width={width} height={height} />
        ))}
      </svg>
    </>
  )
  return { label, picture }
}

const TILES: Record<ControllerType, Preset> = {
  ps5: tile('ps5', 'PS5', '0 -42 400 312'),
  ps4: tile('ps4', 'PS4', '0 0 1186 755'),
  xbox: tile('xbox', 'Xbox', '0 0 400 310'),
}

interface ControllerBasePickerProps {
  value: ControllerType
  disabled?: boolean
  onChange(type: ControllerType): void
}

export function ControllerBasePicker({ value, disabled, onChange }: ControllerBasePickerProps) {
  return (
    <PresetField
      label="Controller Base"
      hideLabel
      options={TILES}
      value={value}
      disabled={disabled}
      onChange={type => type !== value && onChange(type)}
    />
  )
}
