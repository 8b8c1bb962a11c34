/** The small line drawings of buttons and notices, on a grid of 24. A new one is one more line. */
const GLYPHS = {
  add: 'M12 5v14M5 12h14',
  bolt: 'M13 3.5 5.5 13.5h6l-.5 7 7.5-10h-6Z',
  check: 'm5 12.5 4.5 4.5L19 7.5',
  close: 'm6 6 12 12M18 6 6 18',
  copy: 'M11 9h7a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-7a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2ZM5 15a2 2 0 0 1-1-2V6a2 2 0 0 1 2-2h7a2 2 0 0 1 2 1',
  down: 'm6 9.5 6 6 6-6',
  download: 'M12 4.5v10m0 0 4-4m-4 4-4-4M5 19h14',
  edit: 'm4.5 19.5 1-4.5L16 4.5 19.5 8 9 18.5ZM13.5 7l3.5 3.5',
  eye: 'M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12ZM14.5 12a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0Z',
  forward: 'M5 12h14m-5.5-5.5L19 12l-5.5 5.5',
  gear: 'M9.6 5.8 10.1 3.2 13.9 3.2 14.4 5.8 16.2 6.9 18.7 6 20.6 9.2 18.5 11 18.5 13 20.6 14.8 18.7 18 16.2 17.1 14.4 18.2 13.9 20.8 10.1 20.8 9.6 18.2 7.8 17.1 5.3 18 3.4 14.8 5.5 13 5.5 11 3.4 9.2 5.3 6 7.8 6.9ZM14.5 12a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0Z',
  grip: 'M9 6v.5M15 6v.5M9 11.75v.5M15 11.75v.5M9 17.5v.5M15 17.5v.5',
  play: 'M8 5.5v13L18.5 12Z',
  refresh: 'M19.5 12a7.5 7.5 0 1 1-2.5-5.6L19.5 9m0-4.5V9H15',
  remove: 'M4.5 7h15M9.5 7V4.5h5V7M6.5 7l1 12.5h9l1-12.5M10.5 11v5m3-5v5',
  search: 'M17 10.5a6.5 6.5 0 1 1-13 0 6.5 6.5 0 0 1 13 0Zm-1.7 4.8L20 20',
  sparkle: 'M12 4c.8 5 3 7.2 8 8-5 .8-7.2 3-8 8-.8-5-3-7.2-8-8 5-.8 7.2-3 8-8Z',
  speaker: 'M4 9.5h3.5L12 5.5v13l-4.5-4H4ZM15.5 9a4.2 4.2 0 0 1 0 6M18 6.5a7.8 7.8 0 0 1 0 11',
  stop: 'M7 7h10v10H7Z',
  tray: 'M4 13.5 6.5 5.5h11l2.5 8V19H4Zm0 0h4.5l1.5 2.5h4l1.5-2.5H20',
  up: 'm6 14.5 6-6 6 6',
  upload: 'M12 14.5v-10m0 0 4 4m-4-4-4 4M5 19h14',
  warning: 'M12 4 3 19.5h18ZM12 10v4m0 2.8v.1',
}

export type GlyphName = keyof typeof GLYPHS

export function Glyph({ name }: { name: GlyphName }) {
  return (
    <svg class="glyph" viewBox="0 0 24 24" aria-hidden="true">
      <path d={GLYPHS[name]} />
    </svg>
  )
}
