import type { AnalyticsApi } from './features/analytics.ts'
import type { BattleApi } from './features/battle.ts'
import type { BossApi } from './features/boss.ts'
import type { CatalogApi } from './features/catalog.ts'
import type { ChoosePathApi } from './features/choose-path.ts'
import type { CountersApi } from './features/counters.ts'
import type { CreatorApi } from './features/creator.ts'
import type { DiagnosticsApi } from './features/diagnostics.ts'
import type { EngagementApi } from './features/engagement.ts'
import type { InteractionsApi } from './features/interactions.ts'
import type { PlacementApi } from './features/placement.ts'
import type { RanksApi } from './features/ranks.ts'
import type { SettingsApi } from './features/settings.ts'
import type { SocialsApi } from './features/socials.ts'
import type { SoundLibraryApi } from './features/sound-library.ts'
import type { SpotifyApi } from './features/spotify.ts'
import type { TimerApi } from './features/timer.ts'
import type { TtsApi } from './features/tts.ts'

/**
 * Every route that speaks JSON, one line a feature. A route is `'METHOD /path/:param': (input) => answer`, where the
 * input is the query of a GET and the body of anything else. Routers `answer` it and pages `ask` it.
 */
// biome-ignore format: features add their lines side by side
export interface Api extends
  AnalyticsApi,
  BattleApi,
  BossApi,
  CatalogApi,
  ChoosePathApi,
  CountersApi,
  CreatorApi,
  DiagnosticsApi,
  EngagementApi,
  InteractionsApi,
  PlacementApi,
  RanksApi,
  SettingsApi,
  SocialsApi,
  SoundLibraryApi,
  SpotifyApi,
  TimerApi,
  TtsApi {}

export type Route = keyof Api

export type AnswerOf<Name extends Route> = ReturnType<Api[Name]>

/** The names of the `:params` in a route's path. */
export type ParamOf<Path extends string> = Path extends `${string}/:${infer Rest}`
  ? Rest extends `${infer Param}/${infer Tail}`
    ? Param | ParamOf<`/${Tail}`>
    : Rest
  : never

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

export function splitRoute(route: `${Method} /${string}`) {
  return route.split(' ') as [method: Method, path: string]
}

/** A route says no by throwing this; it travels as `{ error, ...fields }`, and `ask` throws it again in the page. */
export class Refusal extends Error {
  readonly status: number
  /** What the answer holds beside `error`, such as the state that a conflict is about. */
  readonly fields: Record<string, unknown>

  constructor(status: number, error: string, fields: Record<string, unknown> = {}) {
    super(error)
    this.status = status
    this.fields = fields
  }
}
