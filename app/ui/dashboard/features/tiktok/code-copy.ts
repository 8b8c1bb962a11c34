import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import type { ConnectionSetup } from '#contracts/features/diagnostics.ts'

// biome-ignore format: a table
const TIKTOK_DIAGNOSTIC_COPY: Record<DiagnosticCode, [meaning: string, whatToDo: string]> = {
  handle_not_found: ["TikTok couldn't find that username.", 'Check the spelling in Settings, then save it again.'],
  handle_invalid: ["That TikTok username format isn't valid.", 'Use the @handle shown on your TikTok profile.'],
  not_live: ["Your stream isn't live yet.", 'No fix needed. Zintra will keep watching.'],
  ws_timeout: ["TikTok's live-event connection timed out.", 'Zintra will keep trying. If it repeats, share the support code.'],
  ws_rejected: ['TikTok rejected the live-event connection.', 'Zintra will keep trying. If it repeats, share the support code.'],
  ws_auth_failed: ["TikTok wouldn't authorize the live-event connection.", 'Reconnect TikTok once. If it repeats, share the support code.'],
  sign_rate_limited: ["Zintra's connection service is cooling down.", "No action needed. This is on us, and we'll retry automatically."],
  sign_plan_required: ["Zintra's connection service needs attention.", 'This is on us. Please share the support code with Zintra support.'],
  sign_key_refused: ["Zintra's connection service needs attention.", 'This is on us. Please share the support code with Zintra support.'],
  sign_server_error: ["Zintra's connection service is having trouble.", "This is on us. We'll keep trying automatically."],
  sign_key_unavailable: ["Zintra's connection service is temporarily unavailable.", "This is on us. We'll keep trying automatically."],
  stream_ended: ['Your live has ended.', 'Zintra is ready and watching for your next stream.'],
  disconnected: ["TikTok's live-event connection dropped.", 'Zintra is reconnecting automatically.'],
  identity_pending: ["TikTok login isn't finished yet.", 'Finish signing in to TikTok, then return to Zintra.'],
  session_pair_pending: ['TikTok login is still syncing.', 'Give it a moment. Zintra will retry automatically.'],
  managed_unavailable: ["Zintra's backup live-event connection is having trouble.", "This is on us. We'll keep trying automatically. If it repeats, share the support code."],
  managed_capacity: ["Zintra's backup live-event connection is busy right now.", "No action needed. This is on us, and we'll retry automatically."],
  managed_auth: ["Zintra's backup live-event connection needs attention.", 'This is on us. Please share the support code with Zintra support.'],
  network_unreachable: ["Zintra can't reach TikTok.", 'Check your internet connection. Zintra will keep trying.'],
  page_unavailable: ["TikTok doesn't show Zintra your live page.", 'Zintra will keep trying. If it lasts, log out and sign in to TikTok again.'],
  room_unknown: ["TikTok doesn't say whether you are live.", 'Zintra watches your live page, and joins as soon as it hears your stream.'],
  unknown: ["Zintra couldn't identify the connection problem.", "We'll keep trying. If it repeats, share the support code."],
}

/** Without a backend the key is the streamer's own, and "this is on us" would leave them waiting for nothing. */
// biome-ignore format: a table
const WITHOUT_BACKEND: Partial<typeof TIKTOK_DIAGNOSTIC_COPY> = {
  sign_rate_limited: ['Your signing key has reached its limit for now.', 'Zintra will retry automatically. With a TikTok login you need no key.'],
  sign_plan_required: ["Your signing key's plan doesn't allow this connection.", 'Sign in to TikTok, or save another key in Settings.'],
  sign_key_refused: ['The signing service refused your key.', 'Check it in Settings, then save it again.'],
  sign_server_error: ['The signing service is having trouble.', 'Zintra will keep trying. With a TikTok login you need no key.'],
  sign_key_unavailable: ['Zintra has no way into your stream yet.', 'Sign in to TikTok again, or save a signing key of your own in Settings.'],
  identity_pending: ["TikTok login isn't finished yet.", 'Finish signing in to TikTok, or save a signing key of your own in Settings.'],
  managed_auth: ['The backup connection refused your signing key.', 'Check your key in Settings, then save it again.'],
}

/** TikTok hides some streams from strangers, and who never signed in can't sign in again. */
// biome-ignore format: a table
const WITH_KEY_ALONE: Partial<typeof TIKTOK_DIAGNOSTIC_COPY> = {
  not_live: ["Your stream isn't live yet.", 'Zintra will keep watching. If you are live already, sign in to TikTok: it hides some streams from strangers.'],
  ws_auth_failed: ["TikTok wouldn't authorize the live-event connection.", 'Zintra will keep trying. If it repeats, sign in to TikTok: that is another way into your stream.'],
}

export function getTikTokDiagnosticCopy(
  code: DiagnosticCode,
  { hasBackend, hasOwnKey }: ConnectionSetup,
  isSignedIn: boolean,
) {
  const [meaning, whatToDo] =
    (hasOwnKey && !isSignedIn && WITH_KEY_ALONE[code]) ||
    (!hasBackend && WITHOUT_BACKEND[code]) ||
    TIKTOK_DIAGNOSTIC_COPY[code]
  return { meaning, whatToDo, sentence: `${meaning} ${whatToDo}` }
}
