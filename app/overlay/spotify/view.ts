import './spotify.css'
import type { SpotifyPublicState } from '#contracts/engagement.ts'
import { element, redrawOnChange, setText } from '../shared/element.ts'
import { pictureOr } from '../shared/pictures.ts'

const cover = element('div', 'cover')
const label = element('span')
const title = element('bdi', 'title')
const artists = element('bdi', 'artists')
const requester = element('div', 'requester')
const fill = element('i')
const elapsed = element('span', 'elapsed')
const duration = element('span')
const upNext = element('section', 'up-next')

const details = element(
  'div',
  'details',
  element('header', '', element('span', 'levels', element('i'), element('i'), element('i')), label),
  title,
  artists,
  requester,
  element('div', 'progress', elapsed, element('div', 'bar', fill), duration),
)

export const card = element('main', 'player', element('section', 'now', cover, details), upNext)

function minutesAndSeconds(ms: number): string {
  const seconds = Math.floor(ms / 1000)
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

const drawCover = redrawOnChange(cover, (address: string) => {
  const artwork = pictureOr('', address, () => element('span'))
  artwork.addEventListener('load', () => artwork.classList.add('is-loaded'))
  return [artwork]
})

const drawRequester = redrawOnChange(requester, (name: string) =>
  name ? ['Requested by ', element('bdi', '', name)] : [],
)

const drawUpNext = redrawOnChange(
  upNext,
  ({ queueItems, queueLength }: Pick<SpotifyPublicState, 'queueItems' | 'queueLength'>) => {
    if (queueItems.length === 0) return []
    const more = queueLength - queueItems.length
    const rows = queueItems.map(item =>
      element(
        'li',
        '',
        element('span', 'song', element('bdi', '', item.title), element('bdi', 'artists', item.artists)),
        element('bdi', 'name', item.requestedBy),
      ),
    )
    return [
      element('header', '', 'Up next', element('span', '', more > 0 ? `+${more} more` : '')),
      element('ol', '', ...rows),
    ]
  },
)

export function drawTrack(state: SpotifyPublicState): void {
  card.classList.toggle('is-playing', state.playing)
  setText(label, state.playing ? 'Now playing' : 'Paused')
  setText(title, state.title)
  setText(artists, state.artists)
  setText(duration, minutesAndSeconds(state.durationMs))
  drawCover(state.artworkUrl)
  drawRequester(state.requestedBy)
  drawUpNext({ queueItems: state.queueItems, queueLength: state.queueLength })
}

export function drawProgress(progressMs: number, durationMs: number): void {
  const shownMs = Math.min(progressMs, durationMs)
  setText(elapsed, minutesAndSeconds(shownMs))
  fill.style.transform = `translateX(${(shownMs / (durationMs || 1) - 1) * 100}%)`
}
