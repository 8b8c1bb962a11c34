const JOINED = /[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Mongolian}]/u
/** An "i" alone doesn't tell: it is in every language, and in the titles that we give. Others have some of these too. */
const TURKISH = /^(tr|az)/.test(navigator.language) ? /[ığşçöüİĞŞÇÖÜ]/ : /[ığİĞ]/
/** Only the name in such a title is Turkish: "with Yiğit", "Yiğit's", "Yiğit in". */
const ENGLISH = /(^| )(by|for|in|of|to|with) \S*[À-ž]|[À-ž]\S*(['’]s| in) /i

/**
 * For titles, which are spaced and in capitals. Older browsers space letters that hang together as well, and the word
 * falls to pieces. An English page's capitals would take the dot off a Turkish "i".
 */
export function keepJoined(words: HTMLElement): void {
  const text = words.textContent ?? ''
  words.style.letterSpacing = JOINED.test(text) ? 'normal' : ''
  const language = TURKISH.test(text) && !ENGLISH.test(text) ? 'tr' : 'en'
  // Setting the same one again has the browser work out its style anew, at each state that a page hears.
  if (words.lang !== language) words.lang = language
}
