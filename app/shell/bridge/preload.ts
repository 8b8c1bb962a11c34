import { contextBridge, ipcRenderer } from 'electron'
import { type Answer, MESSAGES, PUSHES, REQUESTS } from '#contracts/bridge.ts'

/** Runs in each page of ours before its own scripts, and leaves it `desktopApi` as its one way to the system. */

const methods: Record<string, (...args: unknown[]) => unknown> = {}

for (const [name, channel] of Object.entries(REQUESTS)) {
  methods[name] = async (...args) => {
    const answer: Answer = await ipcRenderer.invoke(channel, ...args)
    if ('failure' in answer) throw new Error(answer.failure)
    return answer.value
  }
}
for (const [name, channel] of Object.entries(MESSAGES)) {
  methods[name] = (...args) => ipcRenderer.send(channel, ...args)
}
for (const [name, channel] of Object.entries<string>(PUSHES)) {
  methods[name] = listener => {
    if (typeof listener !== 'function') return () => {}
    // The event stays here: it would hand the page the whole channel.
    const deliver = (_event: unknown, ...payload: unknown[]) => listener(...payload)
    ipcRenderer.on(channel, deliver)
    return () => void ipcRenderer.off(channel, deliver)
  }
}

contextBridge.exposeInMainWorld('desktopApi', methods)
