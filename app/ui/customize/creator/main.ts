import { openSchema } from './schema.ts'
import { counter } from './schemas/counter.ts'
import { giftTracker } from './schemas/gift-tracker.ts'
import { gifts } from './schemas/gifts.ts'
import { findGoalSchema, goals } from './schemas/goals.ts'
import { leaderboards, topGifters, topLikes } from './schemas/leaderboards.ts'
import { multichat } from './schemas/multichat.ts'
import { topGift } from './schemas/top-gift.ts'
import { topGiftStreak } from './schemas/top-gift-streak.ts'
import { tts } from './schemas/tts.ts'
import { winLoss } from './schemas/win-loss.ts'

const [kind = '', goalType] = (new URLSearchParams(location.search).get('overlay') ?? '').split(':')

const WINDOWS = new Map(
  Object.entries({
    counter: () => openSchema(counter),
    'gift-tracker': () => openSchema(giftTracker),
    gifts: () => openSchema(gifts),
    goals() {
      const goal = findGoalSchema(goalType)
      return goal ? openSchema(goal) : openSchema(goals)
    },
    'leaderboard-gifters': () => openSchema(topGifters),
    'leaderboard-likes': () => openSchema(topLikes),
    leaderboards: () => openSchema(leaderboards),
    multichat: () => openSchema(multichat),
    'top-gift': () => openSchema(topGift),
    'top-gift-streak': () => openSchema(topGiftStreak),
    tts: () => openSchema(tts),
    'win-loss': () => openSchema(winLoss),
  }),
)

const open = WINDOWS.get(kind) ?? WINDOWS.get('gifts')!
open()
