import { createHash, randomBytes } from 'node:crypto'
import { textOf } from '#contracts/readers.ts'
import { tolerate } from '../tolerate.ts'
import { failure, type Link, type Outcome } from './link.ts'
import type { TokenFile, Tokens } from './token-file.ts'

const SCOPES = 'user-read-currently-playing user-read-playback-state user-modify-playback-state'
const SIGN_IN_MS = 10 * 60_000
const MAX_SIGN_INS = 20
const RENEW_EARLY_MS = 60_000
const USUAL_LIFE_S = 3600

interface SignIn {
  clientId: string
  redirectUri: string
  verifier: string
  endsAt: number
}

interface AccountDeps {
  /** Of the accounts service. */
  address: string
  link: Link
  file: TokenFile
  registerSecrets(values: string[]): void
  wallNow(): number
  /** Spotify has ended the sign-in. */
  onExpired(): void
}

export type Account = ReturnType<typeof createAccount>

/** The streamer's sign-in, with PKCE: a program on somebody's computer can keep no client secret. */
export function createAccount({ address, link, file, registerSecrets, wallNow, onExpired }: AccountDeps) {
  const signIns = new Map<string, SignIn>()
  /** Read at first need, and kept: every snapshot of the session asks whether there is one. */
  let held: { tokens?: Tokens } | undefined
  /** Renewed ones that the disk has not taken yet. */
  let unstored: Tokens | undefined
  /** Grows with each sign-in and sign-out. An answer that was asked for under another is dropped. */
  let generation = 0
  let renewal: Promise<Outcome<string>> | undefined

  function hold(tokens: Tokens | undefined): void {
    held = { tokens }
    if (tokens) registerSecrets([tokens.accessToken, tokens.refreshToken])
  }

  function current(): Tokens | undefined {
    if (!held) hold(file.read())
    return held?.tokens
  }

  function changeHands(tokens: Tokens | undefined): void {
    generation++
    renewal = undefined
    unstored = undefined
    hold(tokens)
  }

  /** The refresh token before this one is spent, so a crash would sign the streamer out. */
  function storeRenewed(tokens: Tokens): void {
    try {
      file.write(tokens)
      unstored = undefined
    } catch (error) {
      if (!unstored) console.warn(`[SPOTIFY] The sign-in could not be stored: ${(error as Error).message}`)
      unstored = tokens
    }
  }

  async function askForTokens(clientId: string, grant: Record<string, string>): Promise<Outcome<Tokens>> {
    const asked = generation
    const answer = await link.send(`${address}/api/token`, {
      method: 'POST',
      body: new URLSearchParams({ client_id: clientId, ...grant }),
    })
    if (asked !== generation) return failure('signed-out')
    if (!answer.ok) return answer
    const { body } = answer.value
    if (body.error === 'invalid_grant') return failure('expired')
    const accessToken = textOf(body.access_token)
    const refreshToken = textOf(body.refresh_token) || grant.refresh_token
    if (!accessToken || !refreshToken) return failure('unauthorized')
    const expiresAt = wallNow() + (Number(body.expires_in) || USUAL_LIFE_S) * 1000
    return { ok: true, value: { clientId, accessToken, refreshToken, expiresAt } }
  }

  async function renew({ clientId, refreshToken }: Tokens): Promise<Outcome<string>> {
    const asked = generation
    const answer = await askForTokens(clientId, { grant_type: 'refresh_token', refresh_token: refreshToken })
    if (asked === generation) renewal = undefined
    if (!answer.ok) {
      if (answer.problem === 'expired') {
        changeHands(undefined)
        tolerate('removing the Spotify sign-in', file.remove)
        onExpired()
      }
      return answer
    }
    hold(answer.value)
    storeRenewed(answer.value)
    return { ok: true, value: answer.value.accessToken }
  }

  return {
    isConnected: () => current() !== undefined,
    generation: () => generation,

    /** Answers where the streamer's browser is to go. */
    beginSignIn(clientId: string, redirectUri: string): string {
      const state = randomBytes(24).toString('base64url')
      const verifier = randomBytes(48).toString('base64url')
      signIns.set(state, { clientId, redirectUri, verifier, endsAt: wallNow() + SIGN_IN_MS })
      for (const old of [...signIns.keys()].slice(0, -MAX_SIGN_INS)) signIns.delete(old)
      const query = new URLSearchParams({
        client_id: clientId,
        response_type: 'code',
        redirect_uri: redirectUri,
        state,
        scope: SCOPES,
        code_challenge_method: 'S256',
        code_challenge: createHash('sha256').update(verifier).digest('base64url'),
        // Or whoever agreed once would be signed in by any link that leads here, unasked.
        show_dialog: 'true',
      })
      return `${address}/authorize?${query}`
    },

    /** `code` is empty when the streamer said no. */
    async finishSignIn(state: string, code: string) {
      const signIn = signIns.get(state)
      signIns.delete(state)
      if (!signIn || wallNow() > signIn.endsAt) return 'unknown'
      if (!code) return 'denied'
      // Their browser has just reached Spotify.
      link.endBackOff()
      link.forgetLimit()
      const answer = await askForTokens(signIn.clientId, {
        grant_type: 'authorization_code',
        code,
        redirect_uri: signIn.redirectUri,
        code_verifier: signIn.verifier,
      })
      if (!answer.ok) return 'failed'
      try {
        file.write(answer.value)
      } catch (error) {
        console.warn(`[SPOTIFY] The sign-in could not be stored: ${(error as Error).message}`)
        return 'not-stored'
      }
      changeHands(answer.value)
      return 'connected'
    },

    /** Throws while the file stays, which would sign the streamer in again at the next start. */
    signOut(): void {
      file.remove()
      signIns.clear()
      changeHands(undefined)
    },

    /** One that is not `rejected`. Callers share a renewal, since a refresh token may be good for one only. */
    async accessToken(rejected?: string): Promise<Outcome<string>> {
      const tokens = current()
      if (!tokens) return failure('signed-out')
      if (unstored) storeRenewed(unstored)
      const isGood = tokens.accessToken !== rejected && wallNow() < tokens.expiresAt - RENEW_EARLY_MS
      if (isGood) return { ok: true, value: tokens.accessToken }
      renewal ??= renew(tokens)
      return renewal
    },
  }
}
