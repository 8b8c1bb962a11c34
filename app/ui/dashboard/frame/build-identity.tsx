import { signal } from '@preact/signals'
import type { BuildInfo } from '#contracts/bridge.ts'
import { desktop } from '../../shared/desktop-api.ts'

const version = signal<string>()
const build = signal<BuildInfo>()

void desktop?.getAppVersion().then(answer => (version.value = answer))
void desktop?.getBuildInfo().then(answer => (build.value = answer))

function formatBuildTimestamp(timestamp: string | null): string {
  const time = Date.parse(timestamp ?? '')
  return Number.isNaN(time) ? '' : `${new Date(time).toISOString().slice(0, 16).replace('T', ' ')} UTC`
}

function buildLine({ commitHash, buildTimestamp }: BuildInfo): string {
  const commit = commitHash?.trim().slice(0, 12) || 'nogit'
  return [`Build ${commit}`, formatBuildTimestamp(buildTimestamp)].filter(Boolean).join(' · ')
}

/** Nothing until the core has said which version runs. */
export function Version() {
  if (!version.value) return null
  return <span title={build.value && buildLine(build.value)}>{version.value} Beta</span>
}
