import type { CreatorLayer, CreatorOverlay } from '#contracts/features/creator.ts'

const POPS_IN = { visible: true, animIn: 'pop-in', animOut: 'fade-out' } satisfies Partial<CreatorLayer>
const HEADLINE = { font: 'nunito', color: '#ffffff', align: 'center', bold: true, shadow: true } as const
const PLAIN = { italic: false, stroke: false }

/** What an empty library starts with: one alert that works, to open, test and assign. */
export const SEED_OVERLAYS: readonly CreatorOverlay[] = [
  {
    id: 'seed-follow',
    name: 'Test',
    savedAt: 1781002602535,
    duration: 3,
    trigger: {
      event: 'follows',
      who: 'everyone',
      specificUser: '',
      coinThreshold: 100,
      specificGift: 'Rose',
      cooldownSeconds: 10,
      queueLimit: 25,
    },
    chat: { enabled: false, message: '{username} just joined the stream' },
    layers: [
      {
        id: 'tx2',
        type: 'text',
        name: 'Subtitle',
        ...POPS_IN,
        x: 22.3099194989337,
        y: 59.9905044915804,
        w: 53.27979404023132,
        h: 8.437203265361887,
        text: {
          ...HEADLINE,
          ...PLAIN,
          content: '✿ welcome to the stream ✿',
          font: 'Plus Jakarta Sans',
          size: 70,
          color: '#fbb8ff',
        },
      },
      {
        id: 'title',
        type: 'text',
        name: 'just followed!',
        ...POPS_IN,
        x: 29.016311552575463,
        y: 52.02308979745191,
        w: 40,
        h: 8.502373877104894,
        text: { ...HEADLINE, content: 'just followed!', size: 70 },
      },
      {
        id: 'avatar',
        type: 'avatar',
        name: 'Viewer Avatar',
        ...POPS_IN,
        x: 40,
        y: 15.839447347747367,
        w: 17.301676135496752,
        h: 26.530211428766606,
        image: {
          shape: 'circle',
          initials: 'Z',
          gradient:
            'radial-gradient(circle at 30% 28%, oklch(0.94 0.1 320), oklch(0.74 0.16 320) 70%, oklch(0.55 0.2 295))',
        },
      },
      {
        id: 'tx1',
        type: 'text',
        name: 'Username',
        ...POPS_IN,
        x: 14.524043520076663,
        y: 43.585886532090015,
        w: 68.63154064100232,
        h: 8.456128415180968,
        text: { ...HEADLINE, ...PLAIN, content: '✿ {username} ✿ ', size: 88 },
      },
    ],
  },
]
