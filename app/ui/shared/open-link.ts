import { toast } from './controls/toast.ts'
import { desktop } from './desktop-api.ts'

/** In the streamer's browser. Answers whether that opened; the streamer has been told if not. */
export async function openLink(address: string): Promise<boolean> {
  const isOpen = await desktop?.openExternal(address).catch(() => false)
  if (!isOpen) toast(`Your browser could not be opened. The address is ${address}`, 'error')
  return isOpen === true
}
