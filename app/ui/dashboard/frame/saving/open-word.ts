/** Vietnamese and touch keyboards keep the last word open until the field is left: what rests is meant as it stands. */
const REST_MS = 5000

let field: EventTarget | null = null
let changedAt = 0

/** Japanese and Chinese words stand in their field half-made until one of several is chosen. */
export const isWordOpen = (): boolean =>
  field !== null && field === document.activeElement && performance.now() - changedAt < REST_MS

export function watchOpenWords(): void {
  addEventListener('compositionupdate', ({ data, target }) => {
    // A Korean syllable is meant as it stands, and the last one stays open until the field is left.
    field = /^\p{Script=Hangul}*$/u.test(data) ? null : target
    changedAt = performance.now()
  })
  addEventListener('compositionend', () => {
    field = null
  })
}
