import { expect, test } from 'vitest'
import type { DiagnosticCode } from '#contracts/diagnostic-codes.ts'
import { badgeOf, type Feed, type Truths } from './badge.ts'

const signedOut: Truths = {
  login: { connected: false, state: 'login-needed' },
  feed: null,
  setup: { hasOwnKey: false, hasBackend: true },
  username: 'anna',
}
const signedIn = { login: { connected: true, state: 'connected' } }
const signingIn = { login: { ...signedOut.login, hasBegun: true } }
const expired = { login: { connected: false, state: 'session-expired' } }
const ownKey = { setup: { hasOwnKey: true, hasBackend: false } }
const feed = (state: string, code: DiagnosticCode | null = null, receiving = false): { feed: Feed } => ({
  feed: { state, code, receiving },
})

// biome-ignore format: a table
test.each<[string, string, Partial<Truths>]>([
  ['warn', 'TikTok Login Needed', {}],
  ['warn', 'TikTok Login Needed', feed('connected')],
  ['warn', 'TikTok Login Needed', feed('reconnecting', 'ws_timeout')],
  ['bad', 'TikTok Login Needed', { login: { connected: false, state: 'check-failed' } }],
  ['warn', 'TikTok Login Needed', feed('disconnected', 'identity_pending')],
  ['warn', "TikTok login isn't finished yet.", { ...signingIn, ...feed('disconnected', 'identity_pending') }],
  ['warn', 'TikTok session expired. Please reconnect.', { ...expired, ...feed('disconnected', 'identity_pending') }],
  ['good', 'TikTok connected', signedIn],
  ['good', 'TikTok · receiving events', { ...signedIn, ...feed('connected', null, true) }],
  ['warn', 'Waiting for your stream to start…', { ...signedIn, ...feed('awaiting-live') }],
  ['warn', 'TikTok feed offline', { ...signedIn, ...feed('disconnected') }],
  ['warn', "Zintra's connection service is cooling down.", { ...signedIn, ...feed('reconnecting', 'sign_rate_limited') }],
  ['warn', 'Signing key saved', ownKey],
  ['good', 'TikTok connected', { ...ownKey, ...feed('connected') }],
  ['warn', 'Your signing key has reached its limit for now.', { ...ownKey, ...feed('reconnecting', 'sign_rate_limited') }],
])('%s, "%s": case %#', (tone, label, truths) => {
  expect(badgeOf({ ...signedOut, ...truths })).toMatchObject({ tone, label })
})

test.each<[DiagnosticCode, RegExp]>([
  ['not_live', /If you are live already, sign in to TikTok/],
  ['ws_auth_failed', /sign in to TikTok/],
  ['sign_server_error', /^((?!your key).)*$/],
  ['sign_key_refused', /Check it in Settings/],
])('somebody with a key alone is told what helps them: %s', (code, meta) => {
  const truths = { ...signedOut, ...ownKey, ...feed('reconnecting', code) }
  expect(badgeOf(truths).meta).toMatch(meta)
})
