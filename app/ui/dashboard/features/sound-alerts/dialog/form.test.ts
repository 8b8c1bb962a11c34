import { expect, test } from 'vitest'
import type { SoundAlertKind } from '#contracts/settings/sound-alert-trigger.ts'
import { AVAILABLE_KINDS, newTrigger } from '../kinds.ts'
import { newRule } from '../new-rule.ts'
import { summarize } from '../summary.ts'
import { hasDetails, readDetails, readOptions, type Texts, textsOf } from './form.ts'

// biome-ignore format: a table
test.each<[SoundAlertKind, Partial<Texts>, string]>([
  ['gift', {}, 'Pick a gift or type its name.'],
  ['any_gift', {}, '0+ coins per gift'],
  ['any_gift', { min: ' 100 ', max: '999' }, '100–999 coins per gift'],
  ['any_gift', { max: '0' }, 'Coins must be whole numbers.'],
  ['any_gift', { min: '500', max: '100' }, 'The maximum must be at least the minimum.'],
  ['any_gift', { maxPlays: '1001' }, 'Most plays per combo is a whole number up to 1000.'],
  ['fan_level_up', { min: '5', max: '0' }, 'Level 5+'],
  ['gifter_level_up', { max: '10' }, 'Level up to 10'],
  ['gifter_level_up', { min: '-1' }, 'Levels must be whole numbers.'],
  ['treasure_chest', {}, 'Any size'],
  ['treasure_chest', { min: '100', max: '500' }, '100–500 diamonds'],
  ['like', {}, 'A burst of 15+ likes'],
  ['like', { min: '2.5' }, 'Enter how many likes (a whole number, 1 or more).'],
  ['like', { min: '1000001' }, 'Likes amount must be a whole number from 1 to 1000000.'],
  ['follow', { globalCooldown: '3600' }, 'Someone follows you · 10 min per viewer · 1 h for everyone'],
  ['battle_win', { viewerCooldown: '45', globalCooldown: '90' }, 'You win a battle · 45 s per viewer · 1.5 min for everyone'],
  ['share', { globalCooldown: '3601' }, 'Cooldowns are whole seconds from 0 to 3600.'],
  ['share', { usernames: '@Viewer_1, viewer_1 fan.club' }, 'Someone shares your live · only @viewer_1, @fan.club'],
  ['share', { usernames: 'a-b' }, 'Use up to 20 valid TikTok usernames.'],
])('%s with %j reads "%s"', (kind, typed, outcome) => {
  const rule = newRule('id', newTrigger(kind), 'sound')
  const texts = { ...textsOf(rule), ...typed }
  const details = readDetails(rule, texts)
  const reading = 'rule' in details ? readOptions(details.rule, texts) : details
  expect('rule' in reading ? summarize(reading.rule) : reading.problem).toBe(outcome)
})

test.each(AVAILABLE_KINDS)('the dialog asks for whatever narrows "%s"', kind => {
  const fields = Object.keys(newTrigger(kind)).filter(field => field !== 'kind' && field !== 'usernames')
  expect(hasDetails(newTrigger(kind))).toBe(fields.length > 0)
})
