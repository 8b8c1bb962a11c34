import { isForeignRoom, tiktokHandle } from '#contracts/tiktok-handle.ts'
import { badge, login, username } from './status.ts'

export function StatusBlock() {
  const { tone, label, meta } = badge.value
  return (
    <div class="status-block" data-tone={tone} role="status">
      <i class="dot" />
      <strong>{label}</strong>
      <p>{meta}</p>
    </div>
  )
}

export function ForeignRoomNotice() {
  const { connected, tiktokUsername } = login.value
  if (!connected || !tiktokUsername || !isForeignRoom(username.value, tiktokUsername)) return null
  return (
    <p class="notice">
      You are signed in as @{tiktokHandle(tiktokUsername)}, but this is the stream of @{username.value}.
      Zintra types nothing there, so replies, thanks and game lines are off. If that is your own account or
      its new name, log out and connect with it.
    </p>
  )
}
