/**
 * How a pad's shortcut fared: there is no pad, it has no shortcut, its sound is gone, the board's shortcuts are off,
 * they rest while a new one is captured, it is registered, another hotkey of ours has the key, or the system refused it.
 */
export type PadShortcutStatus =
  'empty' | 'none' | 'missing' | 'off' | 'paused' | 'ready' | 'duplicate' | 'taken'
