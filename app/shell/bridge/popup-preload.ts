import { contextBridge, ipcRenderer } from 'electron'
import { MESSAGES } from '#contracts/bridge.ts'
import logo from '#ui/zintra-logo.svg'

/**
 * For frameless windows whose page brings no title bar: draws one, and gives the page the three window buttons
 * and nothing else.
 */

const CHROME_ID = 'zintra-popup-chrome'

const minimize = () => ipcRenderer.send(MESSAGES.windowMinimize)
const maximize = () => ipcRenderer.send(MESSAGES.windowMaximize)
const close = () => ipcRenderer.send(MESSAGES.windowClose)

contextBridge.exposeInMainWorld('windowChrome', { minimize, maximize, close })
contextBridge.exposeInMainWorld('desktopApi', {
  windowMinimize: minimize,
  windowMaximize: maximize,
  windowClose: close,
})

const BUTTONS = [
  { id: 'zintra-popup-min', label: 'Minimize', path: 'M2 6h8', press: minimize },
  { id: 'zintra-popup-max', label: 'Maximize', path: 'M2.5 2.5h7v7h-7z', press: maximize },
  { id: 'zintra-popup-close', label: 'Close', path: 'm2.5 2.5 7 7m0-7-7 7', press: close },
]

const STYLE = `
  .window-popup-shell { display: flex; flex-direction: column; height: 100vh; }
  .window-popup-shell > :last-child { flex: 1; min-height: 0; overflow: auto; }
  #${CHROME_ID} {
    display: flex; align-items: center; gap: 12px; flex: none; box-sizing: border-box;
    width: 100%; height: 54px; padding-left: 16px; app-region: drag;
    background: #f4e5ff; color: #1d1233; font: 700 16px/1.4 Nunito, system-ui, sans-serif;
  }
  #${CHROME_ID} img, #${CHROME_ID} button { app-region: no-drag; }
  #${CHROME_ID} span { flex: 1; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  #${CHROME_ID} button { width: 46px; height: 100%; border: 0; background: none; color: #574b70; }
  #${CHROME_ID} button:hover { background: rgb(60 25 100 / 0.08); }
  #${CHROME_ID} #zintra-popup-close:hover { background: #b91c46; color: white; }
  #${CHROME_ID} svg { width: 12px; fill: none; stroke: currentcolor; stroke-width: 1.2; stroke-linecap: round; }
`

function drawTitleBar(): void {
  const shell = document.querySelector('.window')
  if (!shell || document.querySelector(`#${CHROME_ID}, .popup-chrome`)) return

  const style = document.createElement('style')
  style.textContent = STYLE
  document.head.append(style)
  shell.classList.add('window-popup-shell')

  const bar = document.createElement('header')
  bar.id = bar.className = CHROME_ID
  const image = new Image(36, 36)
  image.src = logo
  image.alt = ''
  const title = document.createElement('span')
  title.textContent = document.body.dataset.popupTitle || document.title || 'Zintra'
  bar.append(image, title)
  for (const { id, label, path, press } of BUTTONS) {
    const button = document.createElement('button')
    button.id = id
    button.ariaLabel = label
    button.innerHTML = `<svg viewBox="0 0 12 12"><path d="${path}"/></svg>`
    button.addEventListener('click', press)
    bar.append(button)
  }
  shell.prepend(bar)
}

addEventListener('DOMContentLoaded', drawTitleBar)
