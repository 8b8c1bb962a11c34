import { type JsonRecord, readNumber, recordOf, recordsOf, textOf } from '#contracts/readers.ts'
import { tiktokHandle } from '#contracts/tiktok-handle.ts'

/** What a room announces beside its named events, read from the flat record of the message. */

export type LiveMessageKind =
  'gifterLevelUp' | 'fanLevelUp' | 'battleStart' | 'battleEnd' | 'pinnedComment' | 'treasureChest'

/** The raw input of the engine's handler of its kind. Rooms send some twice, and then with the same key. */
export type LiveMessage = JsonRecord & { kind: LiveMessageKind; key: string }

const LEVEL_UPS = [
  { kind: 'gifterLevelUp', msgType: 8, subType: 'user_level_upgrade', field: 'userGradeParam' },
  { kind: 'fanLevelUp', msgType: 10, subType: 'super_fan_upgrade', field: 'fansLevelParam' },
] as const

const BATTLE_OPEN = 4
const BATTLE_FINISH = 5
const PIN_ADDED = 1
const ENVELOPE_TREASURE_CHEST = 1
const ENVELOPE_DISPLAY_NEW = 1
/** By the host's result. Any other is a draw. */
const OUTCOMES = ['win', 'lose']

const text = (value: unknown) => textOf(value).trim()
const whole = (value: unknown) => Math.floor(readNumber(value) ?? 0)

export function viewerIdOf(user: unknown): string {
  return text(recordOf(user).userId) || text(recordOf(user).uniqueId)
}

function levelUp(message: JsonRecord): LiveMessage | undefined {
  const match = LEVEL_UPS.find(
    ({ msgType, subType }) => readNumber(message.msgType) === msgType && text(message.subType) === subType,
  )
  if (!match) return undefined
  const { user, currentGrade } = recordOf(message[match.field])
  const level = whole(currentGrade)
  const viewer = viewerIdOf(user)
  if (level < 1 || !viewer) return undefined
  const { kind } = match
  return { kind, key: `${kind}:${text(message.msgId) || `${viewer}:${level}`}`, user, level }
}

function hostIdOf(message: JsonRecord, hostUsername: string): string | undefined {
  const host = tiktokHandle(hostUsername)
  for (const [anchorId, anchor] of Object.entries(recordOf(message.anchorInfo))) {
    const user = recordOf(recordOf(anchor).user)
    if (host && tiktokHandle(text(user.displayId)) === host) return text(user.userId) || anchorId
  }
  return undefined
}

function hostOutcome(message: JsonRecord, hostId: string): string | undefined {
  const isHost = (member: JsonRecord) => [member.userId, member.userIdStr].map(text).includes(hostId)
  const result =
    recordOf(recordOf(message.battleResult)[hostId]).result ??
    recordsOf(message.teamBattleResult).find(team => recordsOf(team.teamUsers).some(isHost))?.result
  return OUTCOMES[readNumber(result ?? undefined) ?? -1]
}

function battle(message: JsonRecord, hostUsername: string): LiveMessage | undefined {
  const setting = recordOf(message.battleSetting)
  const battleId = text(message.battleId) || text(setting.battleId)
  if (!battleId) return undefined
  const action = readNumber(message.action)
  const key = `battle:${battleId}:${action}`
  if (action === BATTLE_OPEN)
    return { kind: 'battleStart', key, battleId, battleType: whole(setting.battleType) }
  if (action !== BATTLE_FINISH) return undefined
  const hostId = hostIdOf(message, hostUsername)
  const outcome = hostId && hostOutcome(message, hostId)
  return outcome ? { kind: 'battleEnd', key, battleId, outcome } : undefined
}

function pinnedComment(message: JsonRecord): LiveMessage | undefined {
  const { user } = recordOf(message.chatMessage)
  const pinId = text(message.pinId)
  const id = pinId || text(message.msgId)
  if (readNumber(message.action) !== PIN_ADDED || !viewerIdOf(user) || !id) return undefined
  return { kind: 'pinnedComment', key: `pin:${id}`, pinId, user }
}

function treasureChest(message: JsonRecord): LiveMessage | undefined {
  const info = recordOf(message.envelopeInfo)
  const isNewChest =
    readNumber(info.businessType) === ENVELOPE_TREASURE_CHEST &&
    readNumber(message.display) === ENVELOPE_DISPLAY_NEW
  const envelopeId = text(info.envelopeId)
  const diamondCount = whole(info.diamondCount)
  if (!isNewChest || !envelopeId || diamondCount < 1) return undefined
  return {
    kind: 'treasureChest',
    key: `box:${envelopeId}`,
    envelopeId,
    diamondCount,
    peopleCount: Math.max(0, whole(info.peopleCount)),
    user: { userId: text(info.sendUserId), nickname: text(info.sendUserName) },
  }
}

const READERS = new Map<string, (message: JsonRecord, hostUsername: string) => LiveMessage | undefined>([
  ['WebcastBarrageMessage', levelUp],
  ['WebcastLinkMicBattle', battle],
  ['WebcastRoomPinMessage', pinnedComment],
  ['WebcastEnvelopeMessage', treasureChest],
])

export function translateLiveMessage(
  type: string,
  message: JsonRecord,
  hostUsername = '',
): LiveMessage | undefined {
  return READERS.get(type)?.(message, hostUsername)
}
