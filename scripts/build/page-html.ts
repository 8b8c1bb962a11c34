/** The HTML of a page that has no `index.html` of its own: its script draws everything. */

export interface BuiltPage {
  /** Of its files in `dist/`, without their ending. */
  name: string
  hasStyles: boolean
}

const stylesheet = (address: string) => `<link rel="stylesheet" href="${address}">`
const script = (address: string) => `<script src="${address}"></script>`
/** Or the browser asks for one that isn't there. */
const NO_ICON = '<link rel="icon" href="data:,">'

function html(head: string[], body: string[]): string {
  const lines = [
    '<!doctype html>',
    '<html lang="en">',
    '<head>',
    '<meta charset="utf-8">',
    ...head,
    '</head>',
    '<body>',
    ...body,
    '</body>',
    '</html>',
  ]
  return `${lines.join('\n')}\n`
}

/** Some overlays are served at deeper paths too, so what they load needs whole paths. */
export function overlayHtml({ name, hasStyles }: BuiltPage): string {
  const words = name.split('-').map(word => word.charAt(0).toUpperCase() + word.slice(1))
  return html(
    [`<title>Zintra ${words.join(' ')}</title>`, NO_ICON, ...(hasStyles ? [stylesheet(`/${name}.css`)] : [])],
    [script('/socket.io/socket.io.js'), script(`/${name}.js`)],
  )
}

/** Without a title, which would replace the one that the window was opened with. */
export function windowHtml({ name, hasStyles }: BuiltPage): string {
  return html(
    ['<link rel="icon" href="zintra-logo.png">', ...(hasStyles ? [stylesheet(`${name}.css`)] : [])],
    [script(`${name}.js`)],
  )
}
