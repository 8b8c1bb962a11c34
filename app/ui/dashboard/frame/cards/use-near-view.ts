import { signal } from '@preact/signals'
import type { RefObject } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import { usePanel } from '../shown.ts'

/** A page that starts loading this far out is there by the time it is scrolled in. */
const MARGIN = '160px 0px'

const isWindowHidden = signal(document.hidden)
document.addEventListener('visibilitychange', () => {
  isWindowHidden.value = document.hidden
})

/** Whether somebody can see the element, or will after a little scrolling. */
export function useNearView(element: RefObject<HTMLElement | null>): boolean {
  const { shown } = usePanel()
  const [isNear, setIsNear] = useState(false)
  useEffect(() => {
    // The margin widens only the root, so the root must be what scrolls.
    const options = { root: element.current!.closest('.panel'), rootMargin: MARGIN }
    const observer = new IntersectionObserver(entries => setIsNear(entries.at(-1)!.isIntersecting), options)
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [])
  return shown && isNear && !isWindowHidden.value
}
