import { signal } from '@preact/signals'
import { usePanel } from '../../frame/shown.ts'

const isWindowVisible = signal(!document.hidden)
document.addEventListener('visibilitychange', () => {
  isWindowVisible.value = !document.hidden
})

/** No card asks or turns while nobody can see it. */
export const useInSight = () => usePanel().shown && isWindowVisible.value
