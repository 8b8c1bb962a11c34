/** The port is a setting, so the build can't know it. */
const LOCAL_SERVER = 'http://127.0.0.1:*'
const PICTURES_AND_SOUNDS = `'self' ${LOCAL_SERVER} https: data: blob:`

/**
 * What the pages of our windows may load. They show what viewers wrote and hold the page bridge, so they run no
 * script but their own, frame nothing but overlays, and ask nobody but the local server: the core fetches for them.
 */
const POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  `style-src 'self' 'unsafe-inline' ${LOCAL_SERVER}`,
  `font-src 'self' ${LOCAL_SERVER} data:`,
  `img-src ${PICTURES_AND_SOUNDS}`,
  `media-src ${PICTURES_AND_SOUNDS}`,
  // Not 'self', which for a file page is every file.
  `connect-src ${LOCAL_SERVER} ws://127.0.0.1:* data: blob:`,
  `frame-src ${LOCAL_SERVER}`,
  "base-uri 'none'",
  "form-action 'none'",
].join('; ')

/** A file has no headers, so the policy stands in the page, before anything that it loads. */
export function withWindowPolicy(html: string): string {
  if (!html.includes('<head>'))
    throw new Error('The page of a window needs a <head> for its security policy.')
  return html.replace('<head>', `<head>\n<meta http-equiv="Content-Security-Policy" content="${POLICY}">`)
}
