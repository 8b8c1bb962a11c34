/** What the commentator says. The overlay knows a line by its leading emoji, and a champion by "WINNER: … — ". */
export const COMMENTARY = {
  matchAnnouncement: '🏟️ {round} is about to start, {left} vs {right} at {stadium}!',
  bye: '⏭️ {player} receives a bye this round — see you in {round}!',

  botPersonality: [
    '{bot} [BOT] calculated this outcome 3 exchanges ago.',
    '{bot} [BOT] has finished installing confidence.',
    '{bot} [BOT] passed the "I am not a robot" test. Somehow.',
    '{bot} [BOT] is running on 2% battery and pure spite.',
    '{bot} [BOT] honks in binary.',
    '{bot} [BOT] has identified the ball. Probably.',
    '{bot} [BOT] read the rulebook. Twice. In a millisecond.',
    '{bot} [BOT] postpones an update to be here.',
    '{bot} [BOT] feels no fear. It was never programmed in.',
    '{bot} [BOT] signals before every turn.',
    '{bot} [BOT] was a parking sensor in a past life.',
    '{bot} [BOT] accepts all cookies and no excuses.',
    '{bot} [BOT] switches from Eco to Menace.',
    '{bot} [BOT] dedicates this match to a toaster back home.',
    '{bot} [BOT] is recalculating the route. Aggressively.',
    '{bot} [BOT] tries trash talk: "You are suboptimal."',
    '{bot} [BOT] turned itself off and on again. Feels great.',
    '{bot} [BOT] would like you to rate this experience.',
  ],
  kickoff: ['🎲 {attacker} wins the kickoff!', '🎲 {attacker} is first off the line and first to the ball!'],
  attacking: [
    '🚀 {attacker} goes for a ceiling shot!',
    '🚀 {attacker} balances the ball on the roof like a waiter!',
    '🚀 {attacker} takes off without clearance from the tower!',
    '🚀 {attacker} drives up the wall and keeps going!',
    '🚀 {attacker} lets fly from the halfway line!',
    '🚀 {attacker} is upside down and still aiming!',
    '🚀 {attacker} banks it off the backboard!',
    '🚀 {attacker} fakes left and sends {defender} shopping!',
    '🚀 {attacker} flicks it clean over {defender}!',
  ],
  defending: [
    '🧱 {defender} reads it perfectly — what a save!',
    '🧱 {defender} times the demo perfectly!',
    '🧱 {defender} gets one wheel to it. One is enough!',
    '🧱 {defender} parks on the goal line. No ticket!',
    '🧱 {defender} saves it in reverse and claims it was planned!',
    '🧱 {defender} drops out of the sky to clear it!',
    '🧱 {defender} slams the door on {attacker}!',
  ],
  counter: [
    '🔄 {attacker} overcommits — {defender} has acres of space!',
    '🔄 {defender} catches {attacker} out of position — open net!',
    '🔄 {defender} is away while {attacker} is still turning round!',
    '🔄 {defender} breaks, and {attacker} sees only tail lights!',
  ],
  chaosAttackerLoses: [
    '💀 {attacker} runs out of boost at the worst possible moment.',
    '💀 {attacker} scores a screamer. Wrong goal.',
    '💀 {attacker} lands on the roof and stays there to think.',
  ],
  chaosDefenderLoses: [
    '💀 {defender} gets pinched against the wall. Physics wins.',
    '💀 Post, bar, post, keeper, in. Nobody meant any of that.',
  ],
  ddos: [
    '🚨 {attacker} disconnects. {defender} advances by default.',
    '🚨 A cat sits on the router. {attacker} is out.',
    '🚨 {attacker} is called to dinner and forfeits.',
    '🚨 {attacker} is disqualified for a fifth wheel.',
    '🚨 {attacker} clicks "Restart now". Match over.',
    '🚨 {attacker} is towed for parking in midfield.',
    '🚨 {attacker} lags into next Tuesday and is counted out.',
    '🚨 {attacker} left the keys in the other car. Forfeit!',
    '🚨 {attacker} is sent off for honking at the referee.',
    '🚨 The controller of {attacker} dies. So does the dream.',
    '🚨 {attacker} turns up at the wrong stadium. Forfeit!',
    '🚨 {attacker} fails the inspection: that is a lawnmower.',
    '🚨 Somebody starts the microwave. {attacker} drops out.',
    '🚨 {attacker} takes the ball home and is disqualified.',
  ],
  crowd: [
    '👀 The chat is losing their minds!',
    '🔥 Somebody check the tyres. They are smoking!',
    '😱 Row twelve has dropped its nachos!',
    '😶 You could hear a wheel nut drop in here.',
    '👏 Even the referee is clapping.',
    '🏟️ The Arena has seen a lot. Never that.',
    '🎮 That controller deserves a day off.',
    '🎙️ Twenty years in this booth, and I have no words.',
    '📹 The replay crew wants to see that one again.',
    '📱 That is going straight into the group chat.',
  ],

  score: {
    '1v1': [
      '⚽ GOAL! {w1} scores! {l1} is eliminated!',
      '⚽ {w1} buries it in the top corner!',
      '⚽ {w1} nearly takes the net off!',
      '⚽ {w1} rolls it in, cool as you like!',
    ],
    '2v2': [
      '⚽ {w1} with the goal! {w2} gets the assist! Beautiful team play!',
      '⚽ {w2} lifts it, {w1} hammers it home!',
      '⚽ {w1} and {w2} pass it right through {l1} and {l2}!',
      '⚽ {l1} leaves it to {l2}, and {w1}/{w2} say thank you!',
    ],
    '3v3': [
      '⚽ {w3} to {w2} to {w1} — and in!',
      '⚽ {w3} goes long and {w1} meets it in the air!',
      '⚽ {w1}/{w2}/{w3} carve open {l1}/{l2}/{l3}!',
      '⚽ {l1}/{l2}/{l3} pile up, {w1}/{w2}/{w3} tap it in!',
    ],
  },
  roundWin: {
    '1v1': [
      '✅ {winner} advances to the next round!',
      '✅ {winner} keeps the engine running!',
      '✅ {winner} is one step closer to the trophy!',
      '✅ End of the road for {loser}.',
      '✅ {winner} sends {loser} back to the garage!',
      '✅ {winner} goes through. {loser} takes the bus.',
      '✅ {loser} is out, and {winner} rolls on!',
    ],
    '2v2': [
      '✅ {l1}/{l2} are eliminated! {w1}/{w2} move on!',
      '✅ {w1}/{w2} send {l1}/{l2} back to the garage!',
      '✅ {w1} and {w2} carpool into the next round!',
      '✅ {w1}/{w2} bump fenders and go through!',
    ],
    '3v3': [
      '✅ {w1}/{w2}/{w3} knock out {l1}/{l2}/{l3}!',
      '✅ {l1}/{l2}/{l3} head home. {w1}/{w2}/{w3} roll on!',
      '✅ The convoy of {w1}/{w2}/{w3} goes through!',
      '✅ {w1}/{w2}/{w3} book three seats in the next round!',
    ],
  },
  tournamentWin: {
    '1v1': [
      '🏆 WINNER: {w1} — The Arena bows down!',
      '🏆 WINNER: {w1} — Last car rolling!',
      '🏆 WINNER: {w1} — Hardly a scratch on the paint!',
      '🏆 WINNER: {w1} — Make room on the shelf!',
      '🏆 WINNER: {w1} — Take a lap of honour!',
      '🏆 WINNER: {w1} — Remember the name!',
    ],
    '2v2': [
      '🏆 WINNER: {w1}/{w2} — The duo reigns supreme!',
      '🏆 WINNER: {w1}/{w2} — Eight wheels, one trophy!',
      '🏆 WINNER: {w1}/{w2} — One handle each!',
      '🏆 WINNER: {w1}/{w2} — Partners in shine!',
    ],
    '3v3': [
      '🏆 WINNER: {w1}/{w2}/{w3} — Unstoppable squad!',
      '🏆 WINNER: {w1}/{w2}/{w3} — Three cheers, one each!',
      '🏆 WINNER: {w1}/{w2}/{w3} — We need a wider podium!',
      '🏆 WINNER: {w1}/{w2}/{w3} — The convoy comes home!',
    ],
  },
} as const

// biome-ignore format: a list of names
export const STADIUMS = [
  'DFH Stadium', 'Champions Field', 'Aquadome', 'Wasteland', 'Neo Tokyo', 'Forbidden Temple', 'Farmstead',
  'Beckwith Park', 'Urban Central', 'Mannfield', 'Utopia Coliseum', 'Starbase Arc', 'Salty Shores', 'Neon Fields',
  'Tokyo Underpass',
]

// biome-ignore format: a list of names
export const BOTS = [
  'Armstrong', 'Bandit', 'Beast', 'Boomer', 'Buzz', 'Casper', 'Caveman', 'C-Block', 'Centice', 'Chipper',
]

/** By what is left, so that the names lead up to the final however many began. */
export function getRoundName(round: number, teamsLeft: number): string {
  if (teamsLeft <= 2) return 'Grand Final'
  if (teamsLeft <= 4) return 'Semifinals'
  return teamsLeft <= 8 ? 'Quarterfinals' : `Round ${round}`
}

/** In one pass, so that a viewer called "{attacker}" stays that. */
export function fill(template: string, values: Record<string, string>): string {
  return template.replace(/\{(\w+)\}/g, (_placeholder, name) => values[name] ?? '')
}
