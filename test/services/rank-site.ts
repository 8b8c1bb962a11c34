import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll } from 'vitest'

type Playlist = [heading: string, rank: string, division: string, rating: string]

function table(...playlists: Playlist[]): string {
  const row = (tag: string, index: number) =>
    `<tr>${playlists.map(playlist => `<${tag}>${playlist[index]}</${tag}>`).join('')}</tr>`
  return `<div class="block-skills"><table>${row('th', 0)}${row('td', 1)}${row('td', 2)}${row('td', 3)}</table></div>`
}

const PROFILE = `
  <h1>Stats</h1>
  <h1>Nova &lt;b&gt; <span>Updated 2 minutes ago</span></h1>
  <div id="skills">
    <div class="block-body" data-season="9">${table(['2v2 Doubles', 'Gold I', 'Division I', '500'])}</div>
    <div class="block-body" data-season="21">
      ${table(
        ['1v1 Duel', 'Platinum III', 'Division IV', '801'],
        ['2v2 Doubles', 'Diamond II', 'Division III', '<mmr>~17</mmr> 1,012 <mmr>~9</mmr>'],
        ['3v3 Standard', 'Unranked', '', '<mmr>~600</mmr>'],
      )}
      ${table(['2v2 Hoops', 'Gold II', 'Division I', '560'], ['3v3 Snow Day', 'Gold I', 'Division I', '99999'])}
    </div>
  </div>`

/** At the start of a season. */
const UNRANKED_PROFILE = `
  <h1>Rookie <span>Updated 2 minutes ago</span></h1>
  <div id="skills">
    <div class="block-body" data-season="22">
      ${table(['1v1 Duel', 'Unranked', '', '<mmr>~590</mmr>'], ['2v2 Doubles', 'Unranked', '', '<mmr>~600</mmr>'])}
    </div>
  </div>`

function page(response: ServerResponse, status: number, html: string): void {
  response.writeHead(status, { 'content-type': 'text/html' }).end(html)
}

const behindGuard = (title: string) => (response: ServerResponse, hasPass: boolean) => {
  const pass = `<script>setTimeout(() => { document.cookie = 'pass=1; path=' + location.pathname; location.reload() }, 1200)</script>`
  if (hasPass) page(response, 200, PROFILE)
  else page(response, 403, `<title>${title}</title>${pass}`)
}

/** By the player's name. */
const PAGES: Record<string, (response: ServerResponse, hasPass: boolean) => void> = {
  nova: response => page(response, 200, PROFILE),
  rookie: response => page(response, 200, UNRANKED_PROFILE),
  // Beside a picture that never comes, so the page never finishes loading.
  late: response =>
    page(
      response,
      200,
      `<img src="/hang"><script>setTimeout(() => document.body.insertAdjacentHTML('beforeend', ${JSON.stringify(PROFILE)}), 1200)</script>`,
    ),
  guarded: behindGuard('Just a moment...'),
  bewacht: behindGuard('Nur einen Moment...'),
  nagging: response => page(response, 200, `<script>alert('Turn your blocker off')</script>${PROFILE}`),
  busy: response => page(response, 429, ''),
  cut: response => response.destroy(),
  hang() {},
}

/** The statistics site on loopback, until the end of the test file. */
export async function startRankSite() {
  const asked: string[] = []
  const server = createServer(({ url = '', headers }, response) => {
    if (url.startsWith('/profile/')) asked.push(url)
    const serve = PAGES[url.split('/').at(-1)!.toLowerCase()]
    if (serve) serve(response, headers.cookie === 'pass=1')
    else page(response, 404, '<h1>Not found</h1>')
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  afterAll(() => server.close().closeAllConnections())
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, asked }
}
