import type { RankLookup } from '#contracts/settings/streamer-card.ts'

interface Platform {
  title: string
  short: string
  placeholder: string
  /** Strokes in a box of 24: the kind of machine, and nobody's mark. */
  icon: string
}

export const PLATFORMS: Record<RankLookup['platform'], Platform> = {
  epic: {
    title: 'Epic Games',
    short: 'Epic',
    placeholder: 'Enter Epic Games ID',
    icon: 'M3 4h18v12H3zM12 16v4M8 20h8',
  },
  steam: {
    title: 'Steam',
    short: 'Steam',
    placeholder: 'Enter Steam ID or vanity URL',
    icon: 'M2 7h20v11H2zM6 11h.1M10 11h.1M14 11h.1M18 11h.1M8 14.5h8',
  },
  xbl: {
    title: 'Xbox',
    short: 'Xbox',
    placeholder: 'Enter Xbox Gamertag',
    icon: 'M7 3h10v18H7zM10.5 7h.1M10.5 12v5',
  },
  psn: {
    title: 'PlayStation',
    short: 'PSN',
    placeholder: 'Enter PSN ID',
    icon: 'M7 6h10c3 0 5 7 5 10s-4 3-6-1H8c-2 4-6 4-6 1S4 6 7 6zM6.5 10.5h3M8 9v3M16 10.5h.1',
  },
  switch: {
    title: 'Nintendo Switch',
    short: 'Switch',
    placeholder: 'Enter Nintendo Switch name',
    icon: 'M5 6h14a3 3 0 0 1 3 3v6a3 3 0 0 1-3 3H5a3 3 0 0 1-3-3V9a3 3 0 0 1 3-3zM7 6v12M17 6v12',
  },
}
