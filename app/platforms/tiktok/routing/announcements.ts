import type { EngagementType } from '#contracts/engagement.ts'
import { readNumber, recordOf } from '#contracts/readers.ts'
import { tiktokHandle } from '#contracts/tiktok-handle.ts'
import type { LiveRecords, LiveViewer } from '#core/engagement/live-records.ts'
import type { FlatRecord, LiveMessage } from '../transports/live-message.ts'
import type { FeedEvent } from './event-handlers.ts'

/** Every one that is no named event of the connection. */
export type AnnouncedType = Exclude<EngagementType, FeedEvent | 'join'>

/**
 * What a room announces beside its named events: the type of an event, and all that the engine is told of it. Rooms
 * send some twice, and then with the same key.
 */
export type Announcement = {
  [Type in AnnouncedType]: { type: Type; key: string } & LiveRecords[Type]
}[AnnouncedType]

const LEVEL_UPS = [
  { type: 'gifterLevelUp', msgType: 8, subType: 'user_level_upgrade', field: 'userGradeParam' },
  { type: 'fanLevelUp', msgType: 10, subType: 'super_fan_upgrade', field: 'fansLevelParam' },
] as const

const BATTLE_OPEN = 4
const BATTLE_FINISH = 5
const PIN_ADDED = 1
const ENVELOPE_TREASURE_CHEST = 1
const ENVELOPE_DISPLAY_NEW = 1
/** By the host's result. Any other is a draw. */
const OUTCOMES = ['win', 'lose'] as const

export function viewerIdOf({ userId = '', uniqueId = '' }: LiveViewer = {}): string {
  return userId.trim() || uniqueId.trim()
}

function levelUp(message: FlatRecord<'WebcastBarrageMessage'>): Announcement | undefined {
  const match = LEVEL_UPS.find(
    ({ msgType, subType }) => message.msgType === msgType && message.subType === subType,
  )
  const param = match && message[match.field]
  if (!param) return undefined
  const { type } = match
  const { user, currentGrade } = param
  const level = Math.floor(currentGrade)
  const viewer = viewerIdOf(user)
  if (level < 1 || !viewer) return undefined
  return { type, key: `${type}:${message.msgId ?? `${viewer}:${level}`}`, user, level }
}

type Battle = FlatRecord<'WebcastLinkMicBattle'>

function hostIdOf({ anchorInfo = {} }: Battle, hostUsername: string): string | undefined {
  const host = tiktokHandle(hostUsername)
  for (const [anchorId, { user }] of Object.entries(anchorInfo)) {
    if (host && tiktokHandle(user.displayId) === host) return user.userId ?? anchorId
  }
  return undefined
}

function hostOutcome({ battleResult, teamBattleResult = [] }: Battle, hostId: string) {
  const result =
    recordOf(recordOf(battleResult)[hostId]).result ??
    teamBattleResult.find(team => team.teamUsers.some(({ userId }) => userId === hostId))?.result
  return OUTCOMES[readNumber(result ?? undefined) ?? -1]
}

function battle(message: Battle, hostUsername: string): Announcement | undefined {
  const { action, battleSetting } = message
  const battleId = message.battleId ?? battleSetting?.battleId
  if (!battleId) return undefined
  const key = `battle:${battleId}:${action}`
  if (action === BATTLE_OPEN)
    return { type: 'battleStart', key, battleId, battleType: battleSetting?.battleType }
  if (action !== BATTLE_FINISH) return undefined
  const hostId = hostIdOf(message, hostUsername)
  const outcome = hostId && hostOutcome(message, hostId)
  return outcome ? { type: 'battleEnd', key, battleId, outcome } : undefined
}

function pinnedComment(message: FlatRecord<'WebcastRoomPinMessage'>): Announcement | undefined {
  const { action, pinId = '', chatMessage } = message
  const id = pinId || message.msgId
  if (action !== PIN_ADDED || !viewerIdOf(chatMessage?.user) || !id) return undefined
  return { type: 'pinnedComment', key: `pin:${id}`, pinId, user: chatMessage?.user }
}

function treasureChest(message: FlatRecord<'WebcastEnvelopeMessage'>): Announcement | undefined {
  const {
    envelopeId,
    businessType,
    diamondCount = 0,
    peopleCount = 0,
    ...sender
  } = message.envelopeInfo ?? {}
  const isNewChest = businessType === ENVELOPE_TREASURE_CHEST && message.display === ENVELOPE_DISPLAY_NEW
  if (!isNewChest || !envelopeId || diamondCount < 1) return undefined
  return {
    type: 'treasureChest',
    key: `box:${envelopeId}`,
    envelopeId,
    diamondCount,
    peopleCount: Math.max(0, peopleCount),
    user: { userId: sender.sendUserId, nickname: sender.sendUserName },
  }
}

export function readAnnouncement({ type, record }: LiveMessage, hostUsername = ''): Announcement | undefined {
  switch (type) {
    case 'WebcastBarrageMessage':
      return levelUp(record)
    case 'WebcastLinkMicBattle':
      return battle(record, hostUsername)
    case 'WebcastRoomPinMessage':
      return pinnedComment(record)
    case 'WebcastEnvelopeMessage':
      return treasureChest(record)
    default:
      return undefined
  }
}
