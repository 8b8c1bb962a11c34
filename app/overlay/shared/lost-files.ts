/**
 * Asks again for the pictures and fonts that didn't come, as when Zintra was closed in the middle of them. No browser
 * does that by itself.
 */
export function fetchLostFiles(): void {
  for (const picture of document.images) {
    if (picture.src && picture.complete && !picture.naturalWidth) picture.setAttribute('src', picture.src)
  }
  if (![...document.fonts].some(({ status }) => status === 'error')) return
  // A font that has failed is never loaded again, only one that is declared anew.
  for (const link of document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')) {
    const anew = link.cloneNode() as HTMLLinkElement
    anew.onload = () => link.remove()
    anew.onerror = () => anew.remove()
    link.after(anew)
  }
}
