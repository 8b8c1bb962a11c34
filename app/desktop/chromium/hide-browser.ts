/**
 * Runs in each of our pages and in every frame of theirs, so that the browser's menu and keys (save, print, reload,
 * find, zoom, …) do nothing. Events travel on to the page's own handlers, with `defaultPrevented` already set.
 * It travels as text, so nothing in it may come from outside of it.
 */
export function hideBrowser(): void {
  const isMac = navigator.platform.startsWith('Mac')
  // What is let through is listed, because each browser has keys of its own.
  const WITH_CONTROL = /^([ACVXYZ ]|Arrow.+|Home|End|Backspace|Delete|Insert|Enter)$/
  /** I opens the developer tools. */
  const WITH_CONTROL_AND_SHIFT = /^([IVZ]|Arrow.+|Home|End)$/
  const WITH_COMMAND = /^[HMQ]$/
  const BROWSERS_WITH_ALT = /^([A-Z]|ArrowLeft|ArrowRight|Home)$/
  const BROWSERS_ALONE = /^(F\d+|Browser.+)$/
  const TEXT_TYPES = /^(text|search|url|email|tel|password|number)$/

  function isBrowserKey({ key, keyCode, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
    // The browser goes by this number, which is a Latin letter in a Cyrillic layout too.
    const letter = String.fromCharCode(keyCode)
    const name = /[A-Z]/.test(letter) ? letter : key
    // Option and AltGr, which Windows reports as Control with Alt, type characters.
    if (altKey) return !isMac && !ctrlKey && BROWSERS_WITH_ALT.test(name)
    if (isMac && metaKey && WITH_COMMAND.test(name)) return false
    if (isMac ? metaKey : ctrlKey) return !(shiftKey ? WITH_CONTROL_AND_SHIFT : WITH_CONTROL).test(name)
    // With Shift, F10 asks for a context menu and Escape for the browser's task manager.
    if (shiftKey && (name === 'F10' || name === 'Escape')) return name === 'Escape'
    return BROWSERS_ALONE.test(name)
  }

  function isTextField(target?: EventTarget): boolean {
    if (target instanceof HTMLInputElement) return TEXT_TYPES.test(target.type)
    return (
      target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable)
    )
  }

  function prevent<Type extends keyof WindowEventMap>(
    type: Type,
    applies: (event: WindowEventMap[Type]) => boolean,
  ): void {
    // On the way down, where no handler of the page can have stopped it.
    addEventListener(type, event => applies(event) && event.preventDefault(), {
      capture: true,
      passive: false,
    })
  }

  prevent('keydown', isBrowserKey)
  prevent('wheel', event => event.ctrlKey)
  prevent('contextmenu', event => !isTextField(event.composedPath()[0]))
}
