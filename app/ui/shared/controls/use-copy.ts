import { useEffect, useState } from 'preact/hooks'
import { toast } from './toast.ts'

/** Copies an address. `isCopied` holds for a moment, and only once the clipboard has taken it. */
export function useCopy(copiedMs: number) {
  const [isCopied, setIsCopied] = useState(false)
  useEffect(() => {
    if (!isCopied) return
    const timer = setTimeout(() => setIsCopied(false), copiedMs)
    return () => clearTimeout(timer)
  }, [isCopied, copiedMs])

  async function copy(address: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(address)
      setIsCopied(true)
    } catch {
      toast('Could not copy. Please copy the URL manually.', 'error')
    }
  }

  return { isCopied, copy }
}
