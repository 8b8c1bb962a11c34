const JOINED = /[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Mongolian}]/u

/** Older browsers space letters that hang together as well, and the word falls to pieces. */
export function keepJoined(words: HTMLElement): void {
  words.style.letterSpacing = JOINED.test(words.textContent ?? '') ? 'normal' : ''
}
