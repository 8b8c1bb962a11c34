/** A handle as it is compared and stored. People type it with and without at-sign, in any letter case. */
export function tiktokHandle(text: string): string {
  return text.trim().replace(/^@+/, '').toLowerCase()
}

/** Streamers also watch others, to see their overlays move. While either handle is unknown, the room is theirs. */
export function isForeignRoom(username: string, signedInAs: string): boolean {
  const [room, account] = [tiktokHandle(username), tiktokHandle(signedInAs)]
  return room !== '' && account !== '' && room !== account
}

export function isTikTokHandle(handle: string): boolean {
  return /^[a-z0-9._]{1,24}$/.test(handle)
}
