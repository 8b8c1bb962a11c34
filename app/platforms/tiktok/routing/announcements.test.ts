import { expect, test } from 'vitest'
import type { LiveMessage } from '../transports/live-message.ts'
import { type AnnouncedType, readAnnouncement } from './announcements.ts'

const user = { userId: '71', uniqueId: 'ann' }
const gifter = { msgType: 8, subType: 'user_level_upgrade', userGradeParam: { user, currentGrade: 12.5 } }
const fan = {
  msgId: '9',
  msgType: 10,
  subType: 'super_fan_upgrade',
  fansLevelParam: { user, currentGrade: 3 },
}
const anchorInfo = { 5: { user: { displayId: 'rival' } }, 6: { user: { displayId: '@The.Host' } } }
const end = { battleId: '3', action: 5, anchorInfo }
const teamBattleResult = [
  { result: 1, teamUsers: [{ userId: '5' }] },
  { result: 0, teamUsers: [{ userId: '6' }] },
]
const pin = { action: 1, msgId: '9', chatMessage: { user } }
const envelopeInfo = { businessType: 1, envelopeId: 'e', diamondCount: 20, peopleCount: -1, sendUserId: '71' }

const BARRAGE = 'WebcastBarrageMessage'
const BATTLE = 'WebcastLinkMicBattle'
const PIN = 'WebcastRoomPinMessage'
const ENVELOPE = 'WebcastEnvelopeMessage'

/** What a room sends for each. */
const ANNOUNCED: Record<AnnouncedType, Array<[message: string, record: object, told: object]>> = {
  gifterLevelUp: [[BARRAGE, gifter, { key: 'gifterLevelUp:71:12', user, level: 12 }]],
  fanLevelUp: [[BARRAGE, fan, { key: 'fanLevelUp:9', user, level: 3 }]],
  battleStart: [
    [
      BATTLE,
      { action: 4, battleSetting: { battleId: '3', battleType: 2 } },
      { key: 'battle:3:4', battleType: 2 },
    ],
  ],
  battleEnd: [
    [BATTLE, { ...end, teamBattleResult }, { key: 'battle:3:5', outcome: 'win' }],
    [BATTLE, { ...end, teamBattleResult, battleResult: { 6: { result: '1' } } }, { outcome: 'lose' }],
  ],
  pinnedComment: [[PIN, pin, { key: 'pin:9', pinId: '', user }]],
  treasureChest: [
    [
      ENVELOPE,
      { display: 1, envelopeInfo },
      { key: 'box:e', diamondCount: 20, peopleCount: 0, user: { userId: '71' } },
    ],
  ],
}

test.each(Object.entries(ANNOUNCED))('%s is announced', (type, messages) => {
  for (const [message, record, told] of messages)
    expect(readAnnouncement({ type: message, record } as LiveMessage, 'the.host')).toMatchObject({
      type,
      ...told,
    })
})

test.each([
  ['a level-up of mixed kinds', BARRAGE, { ...gifter, subType: 'super_fan_upgrade' }],
  ['a level-up of nobody', BARRAGE, { ...gifter, userGradeParam: { user: {}, currentGrade: 2 } }],
  ['a battle without an id', BATTLE, { action: 4 }],
  ['a battle without a result', BATTLE, { ...end, battleResult: { 6: { result: null } } }],
  ['a draw', BATTLE, { ...end, battleResult: { 6: { result: 2 } } }],
  ["other hosts' battle", BATTLE, { ...end, teamBattleResult, anchorInfo: { 5: anchorInfo[5] } }],
  ['an unpinning', PIN, { ...pin, action: 2 }],
  ['a chest that was shown before', ENVELOPE, { display: 2, envelopeInfo }],
  ['an empty chest', ENVELOPE, { display: 1, envelopeInfo: { ...envelopeInfo, diamondCount: 0 } }],
])('%s is no event', (_name, type, record) => {
  expect(readAnnouncement({ type, record } as LiveMessage, 'the.host')).toBeUndefined()
})
