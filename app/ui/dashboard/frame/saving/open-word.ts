let field: EventTarget | null = null

/** Japanese and Chinese words stand in their field half-made until one of several is chosen. */
export const isWordOpen = (): boolean => field !== null && field === document.activeElement

export function watchOpenWords(): void {
  addEventListener('compositionupdate', ({ data, target }) => {
    // A Korean syllable is meant as it stands, and the last one stays open until the field is left.
    field = /^\p{Script=Hangul}*$/u.test(data) ? null : target
  })
  addEventListener('compositionend', () => {
    field = null
  })
}
