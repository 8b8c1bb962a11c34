import { type CommandOf, readCommand } from '#contracts/chat-commands.ts'
import type { Battle, SendLine } from '#core/battle/battle.ts'
import type { ViewerRecord } from '#core/engagement/viewers.ts'

interface BattleCommandDeps {
  battle: Battle
  /** Begins each log line. */
  tag: string
  /** Stands in a log line before its reason. */
  separator: string
  canTriggerBattle(viewer: ViewerRecord, command: 'start' | 'stop'): boolean
  /** Speaks in the chat that the battle was started from. */
  sendLine: SendLine
}

/** The chat battle's commands, for the chat of any platform. Refusals are logged, never answered. */
export function createBattleCommands({
  battle,
  tag,
  separator,
  canTriggerBattle,
  sendLine,
}: BattleCommandDeps) {
  function handleBattle(viewer: ViewerRecord): string {
    if (!canTriggerBattle(viewer, 'start')) return `${viewer.username} lacks permission to start a battle`
    const check = battle.canStartBattle()
    if (!check.can) return `Cannot start${separator}${check.reason}`
    battle.startBattle(sendLine)
    return `${viewer.username} started a battle!`
  }

  function handleJoin(viewer: ViewerRecord): string {
    const join = battle.joinBattle(viewer)
    if (join.result === 'joined') return `${viewer.username} joined at position ${join.position}!`
    return {
      already_joined: `${viewer.username} already in the Arena`,
      full: `Arena full${separator}${viewer.username} rejected`,
      not_joining: 'No battle in join phase',
    }[join.result]
  }

  function handleBattleStop(viewer: ViewerRecord): string {
    if (!canTriggerBattle(viewer, 'stop')) return `${viewer.username} lacks permission to stop a battle`
    if (battle.cancelBattle()) return `${viewer.username} stopped the battle`
    return `${viewer.username} tried to stop, but no battle was active`
  }

  const commands: Record<CommandOf<'Chat Battle'>, (viewer: ViewerRecord) => string> = {
    '!chat start': handleBattle,
    '!join': handleJoin,
    '!chat stop': handleBattleStop,
  }

  /** Whether the line was one of them. */
  return function handleBattleCommand(viewer: ViewerRecord, text: string): boolean {
    const command = readCommand('Chat Battle', text)
    if (command) console.log(`${tag} ${commands[command](viewer)}`)
    return command !== undefined
  }
}
