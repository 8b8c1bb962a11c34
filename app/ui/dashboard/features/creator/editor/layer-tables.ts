import { ANIMATION_BASES, type CreatorLayer, type LayerType } from '#contracts/features/creator.ts'
import { clamp } from '#contracts/readers.ts'
import type { GlyphName } from '../../../../shared/controls/glyph.tsx'

interface LayerKind {
  icon: GlyphName
  tint: string
  title: string
  summary(layer: CreatorLayer): string
}

const volumeOf = ({ audio }: CreatorLayer): number => clamp(audio?.volume, 0, 1, 0.7)
export const volumePercent = (layer: CreatorLayer): number => Math.round(volumeOf(layer) * 100)

export const LAYER_KINDS: Record<LayerType, LayerKind> = {
  image: {
    icon: 'image',
    tint: 't-image',
    title: 'Image layer',
    summary: ({ image }) => image?.name || `Image · ${image?.shape ?? 'circle'}`,
  },
  avatar: {
    icon: 'user',
    tint: 't-avatar',
    title: 'Viewer Avatar',
    summary: ({ image }) => `Demo viewer PFP · ${image?.shape ?? 'circle'}`,
  },
  giftImage: {
    icon: 'gift',
    tint: 't-image',
    title: 'Gift Image',
    summary: ({ image }) => `Live gift image · ${image?.shape ?? 'squircle'}`,
  },
  gif: { icon: 'gif', tint: 't-gif', title: 'GIF layer', summary: ({ image }) => image?.name || 'GIF' },
  video: {
    icon: 'video',
    tint: 't-video',
    title: 'Video layer',
    summary: ({ video }) => video?.name || 'Video file',
  },
  text: {
    icon: 'text',
    tint: 't-text',
    title: 'Text layer',
    summary: ({ text }) => text?.content?.slice(0, 30) || 'Empty text',
  },
  audio: {
    icon: 'speaker',
    tint: 't-audio',
    title: 'Audio layer · plays sound',
    summary: layer =>
      layer.audio?.id || layer.audio?.url
        ? `${layer.audio.name || 'Untitled sound'} · ${volumePercent(layer)}%`
        : 'No sound',
  },
  background: {
    icon: 'background',
    tint: 't-image',
    title: 'Background shape',
    summary: ({ bg }) => `Background · ${bg?.shape ?? 'card'}`,
  },
}

/** A stored layer of another type is kept, and left alone. */
export const isEditable = (layer: CreatorLayer): boolean => Object.hasOwn(LAYER_KINDS, layer?.type)

export interface NewLayer {
  label: string
  layer: Omit<CreatorLayer, 'id'>
}

const AVATAR_GRADIENT =
  'radial-gradient(circle at 30% 28%, oklch(0.94 0.1 320), oklch(0.74 0.16 320) 70%, oklch(0.55 0.2 295))'
const GIFT_GRADIENT =
  'radial-gradient(circle at 30% 28%, oklch(0.98 0.08 95), oklch(0.78 0.16 55) 70%, oklch(0.58 0.18 35))'

const box = (x: number, y: number, w: number, h: number) => ({ x, y, w, h })

/** In the order of the add menu. */
export const NEW_LAYERS: readonly NewLayer[] = [
  {
    label: 'Image / GIF',
    layer: { type: 'image', name: 'Image', ...box(40, 35, 20, 28), image: { shape: 'circle' } },
  },
  {
    label: 'Viewer Avatar',
    layer: {
      type: 'avatar',
      name: 'Viewer Avatar',
      ...box(20, 30, 18, 25),
      image: { shape: 'circle', initials: 'Z', gradient: AVATAR_GRADIENT },
    },
  },
  {
    label: 'Gift Image',
    layer: {
      type: 'giftImage',
      name: 'Gift Image',
      ...box(22, 30, 18, 25),
      image: { shape: 'squircle', initials: 'G', gradient: GIFT_GRADIENT },
    },
  },
  {
    label: 'Text',
    layer: {
      type: 'text',
      name: 'Text',
      ...box(30, 40, 40, 12),
      text: {
        content: 'Your text',
        font: 'plus-jakarta-sans',
        size: 56,
        color: '#ffffff',
        align: 'center',
        bold: true,
        shadow: true,
      },
    },
  },
  {
    label: 'Audio / Sound',
    layer: {
      type: 'audio',
      name: 'Sound',
      audio: { source: 'saved', name: 'Soft pop', duration: '0:01', volume: 0.7 },
    },
  },
  {
    label: 'Background shape',
    layer: {
      type: 'background',
      name: 'Background',
      ...box(15, 25, 70, 50),
      // Dark, since a new text is white.
      bg: { shape: 'card', color: 'oklch(0.3 0.04 295)', color2: 'oklch(0.2 0.02 295)' },
    },
  },
]

const ANIMATION_NAMES = {
  fade: 'Fade',
  pop: 'Pop',
  zoom: 'Zoom',
  bounce: 'Bounce',
  'slide-up': 'Slide ↑',
  'slide-down': 'Slide ↓',
  'slide-left': 'Slide ←',
  'slide-right': 'Slide →',
}

const animations = (direction: 'in' | 'out') =>
  ANIMATION_BASES.map(base => ({ value: `${base}-${direction}` as const, label: ANIMATION_NAMES[base] }))

export const ANIMATIONS = animations('in')
export const ANIMATIONS_OUT = animations('out')
