import type { RankGame } from '#contracts/settings/follow-reveal.ts'

/** Paths around (0, 0). A body reaches some 46 units out, the whole emblem 100. */
export interface Family {
  body: string
  /** The sign on the body's plate, and the facet or detail that lies on it in shade. */
  sign: string
  shade: string
  /** Points up, from behind the body. Higher ranks wear more of them, in pairs. */
  plume: string
  vein: string
  /** Where the first pair points, in degrees from the top, and how far the last. */
  sweep: [first: number, last: number]
}

const circle = (radius: number, x = 0, y = 0) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0Z`

function pointAt(radius: number, degrees: number): [number, number] {
  const angle = (degrees * Math.PI) / 180
  return [Number((radius * Math.sin(angle)).toFixed(1)), Number((-radius * Math.cos(angle)).toFixed(1))]
}

/** Goes round `count` times through the radii. */
export function star(count: number, ...radii: number[]): string {
  const corners = count * radii.length
  const points = Array.from({ length: corners }, (_, index) =>
    pointAt(radii[index % radii.length]!, (360 * index) / corners).join(' '),
  )
  return `M${points.join('L')}Z`
}

export const FAMILIES: Record<RankGame, Family> = {
  // A tyre with exhaust flames.
  rl: {
    body: circle(48),
    sign: circle(30) + circle(24) + star(6, 24, 22, 8, 8, 22),
    shade: circle(7),
    plume: 'M-10-36C-20-58 2-62-12-96C10-84 22-62 10-36Z',
    vein: 'M-2-38C-8-56 5-60 1-75C11-64 10-52 5-38Z',
    sweep: [118, 48],
  },
  // A summit among crags.
  apex: {
    body: 'M0-54L52 26L40 44H-40L-52 26Z',
    sign: 'M0-24L11-2L16-7L30 24H-30L-15-2L-11 1Z',
    shade: 'M0-24L11-2L16-7L30 24H4L8 10L-2-2Z',
    plume: 'M-9-20L-14-70L0-92L14-70L9-20Z',
    vein: 'M0-20V-92L14-70L9-20Z',
    sweep: [110, 48],
  },
  // A compass with floating shards.
  valorant: {
    body: 'M0-58L48 0L0 58L-48 0Z',
    sign: 'M0-33L7-7L27 0L7 7L0 33L-7 7L-27 0L-7-7Z',
    shade: 'M0 0V-33L7-7ZM0 0H27L7 7ZM0 0V33L-7 7ZM0 0H-27L-7-7Z',
    plume: 'M0-42L10-62L0-96L-10-62Z',
    vein: 'M0-42L10-62L0-96Z',
    sweep: [128, 42],
  },
  // A sleeve badge in laurels.
  cod: {
    body: 'M0-50L40-38V12Q38 38 0 54Q-38 38-40 12V-38Z',
    sign: 'M0-27L21-12V0L0-14L-21 0V-12ZM0-6L21 9V20L0 7L-21 20V9ZM0 14L9 22L0 31L-9 22Z',
    shade: 'M0-27L21-12V0L0-14ZM0-6L21 9V20L0 7ZM0 14L9 22L0 31Z',
    plume: 'M12-40C-16-44-26-64-22-88C4-84 16-66 12-40Z',
    vein: 'M12-40L-22-88C4-84 16-66 12-40Z',
    sweep: [146, 62],
  },
  // A lantern with a moth's wings.
  dbd: {
    body: 'M0-56C10-42 36-38 36-8V34L42 46H-42L-36 34V-8C-36-38-10-42 0-56Z',
    sign: 'M2-28C4-12 18-6 18 10A18 18 0 0 1-18 10C-18 2-13-3-11-9L-6-3C-8-14-4-22 2-28Z',
    shade: 'M0 3C4 9 8 12 8 17A8 8 0 0 1-8 17C-8 12-3 9 0 3Z',
    plume: 'M0-22C-26-46-28-76-20-92Q-10-80 0-88Q8-76 20-80C24-60 16-40 0-22Z',
    vein: circle(7, -2, -66),
    sweep: [122, 50],
  },
  // A thunderbolt on wings of cloud.
  fortnite: {
    body: 'M0-44C36-44 44-36 44 0S36 44 0 44S-44 36-44 0S-36-44 0-44Z',
    sign: 'M9-27L-18 5H-3L-9 27L18-7H3Z',
    shade: 'M-3 5L-9 27L18-7H8Z',
    plume: 'M-8-30C-12-52-17-66-15-78A13 13 0 0 1 11-80C15-66 12-50 8-30Z',
    vein: 'M0-40C4-56 5-68 2-80A4 4 0 0 1 9-78C12-64 10-52 7-40Z',
    sweep: [112, 46],
  },
  // A ringed planet in a comic's burst, with beams.
  marvel: {
    body: star(10, 55, 43),
    sign: circle(18),
    shade: 'M-17 2C-40 20-26 22 3 8S36-18 14-11L16-7C27-10 18-3 1 4S-26 14-17 6Z',
    plume: 'M-4-34L-13-84L0-97L13-84L4-34Z',
    vein: circle(5, 0, -81),
    sweep: [130, 44],
  },
  // A keep with pennants.
  r6: {
    body: 'M-42-46H-24V-35H-9V-46H9V-35H24V-46H42V26L0 54L-42 26Z',
    sign: 'M-6 1A13 13 0 1 1 6 1L11 24H-11Z',
    shade: 'M0-23.5A13 13 0 0 1 6 1L11 24H0Z',
    plume: 'M-11-30V-94L0-82L11-94V-30Z',
    vein: 'M-3-30V-80H3V-30Z',
    sweep: [124, 52],
  },
}
