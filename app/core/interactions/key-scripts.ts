import { clamp } from '#contracts/readers.ts'
import { type InteractionKey, STREAM_INTERACTION_ALLOWED_KEYS } from '#contracts/settings/interaction-keys.ts'

/**
 * The scripts that press and release a key. PowerShell only compiles the C# and passes its answer on as the exit
 * code, so all that can go wrong is in a language that tests can run anywhere. It is C# 5, as Windows compiles it,
 * and a warning is an error there. Nothing is written into a script but numbers, tokens of the tables here and the
 * escaped path of the library.
 */

interface KeyCodes {
  virtualKey: number
  token: string
  isExtended?: boolean
}

const NAMED_KEYS: Partial<Record<InteractionKey, KeyCodes>> = {
  space: { virtualKey: 0x20, token: 'SPACE' },
  enter: { virtualKey: 0x0d, token: 'ENTER' },
  backspace: { virtualKey: 0x08, token: 'BACKSPACE' },
  delete: { virtualKey: 0x2e, token: 'DELETE', isExtended: true },
  arrowup: { virtualKey: 0x26, token: 'UP', isExtended: true },
  arrowdown: { virtualKey: 0x28, token: 'DOWN', isExtended: true },
  arrowleft: { virtualKey: 0x25, token: 'LEFT', isExtended: true },
  arrowright: { virtualKey: 0x27, token: 'RIGHT', isExtended: true },
}

const VK_F1 = 0x70

function plainKey(key: InteractionKey): KeyCodes {
  if (key.length === 1) return { virtualKey: key.toUpperCase().charCodeAt(0), token: key }
  return { virtualKey: VK_F1 + Number(key.slice(1)) - 1, token: key.toUpperCase() }
}

const KEY_CODES = new Map<string, KeyCodes>(
  STREAM_INTERACTION_ALLOWED_KEYS.map(key => [key, NAMED_KEYS[key] ?? plainKey(key)]),
)

export const isSupportedKey = (key: string): boolean => KEY_CODES.has(key)

export const cleanHoldMs = (holdMs: unknown): number => Math.trunc(clamp(holdMs, 20, 1000, 100))

function codesOf(key: string): KeyCodes {
  const codes = KEY_CODES.get(key)
  if (!codes) throw new Error('unsupported-key')
  return codes
}

/** The records that we never send are there for their size: Windows refuses an `INPUT` of any other. */
const SEND_INPUT = `using System;
using System.Runtime.InteropServices;
using System.Threading;

public struct ZintraSendInputResult { public uint DownCount, UpCount; public int DownError, UpError; }

public static class ZintraSendInput {
  [StructLayout(LayoutKind.Sequential)]
  public struct MOUSEINPUT { public int X, Y; public uint Data, Flags, Time; public IntPtr Extra; }
  [StructLayout(LayoutKind.Sequential)]
  public struct KEYBDINPUT { public ushort Key, Scan; public uint Flags, Time; public IntPtr Extra; }
  [StructLayout(LayoutKind.Sequential)]
  public struct HARDWAREINPUT { public uint Message; public ushort Low, High; }
  [StructLayout(LayoutKind.Explicit)]
  public struct INPUTUNION {
    [FieldOffset(0)] public MOUSEINPUT Mouse;
    [FieldOffset(0)] public KEYBDINPUT Keyboard;
    [FieldOffset(0)] public HARDWAREINPUT Hardware;
  }
  [StructLayout(LayoutKind.Sequential)]
  public struct INPUT { public uint Type; public INPUTUNION Data; }

  const uint INPUT_KEYBOARD = 1, KEYEVENTF_KEYUP = 2;

  [DllImport("user32.dll", SetLastError = true)]
  static extern uint SendInput(uint count, INPUT[] inputs, int size);

  static uint Send(int key, int flags, uint direction, out int error) {
    INPUT input = new INPUT();
    input.Type = INPUT_KEYBOARD;
    input.Data.Keyboard.Key = (ushort)key;
    input.Data.Keyboard.Flags = (uint)flags | direction;
    uint count = SendInput(1, new INPUT[] { input }, Marshal.SizeOf(typeof(INPUT)));
    error = count == 1 ? 0 : Marshal.GetLastWin32Error();
    return count;
  }

  public static int Press(int key, int flags, int holdMs) {
    ZintraSendInputResult result = new ZintraSendInputResult();
    try {
      result.DownCount = Send(key, flags, 0, out result.DownError);
      if (result.DownCount == 1) Thread.Sleep(holdMs);
    } finally {
      result.UpCount = Send(key, flags, KEYEVENTF_KEYUP, out result.UpError);
    }
    if (result.DownCount != 1) return 20;
    return result.UpCount == 1 ? 0 : 21;
  }

  public static int Release(int key, int flags) {
    int error;
    return Send(key, flags, KEYEVENTF_KEYUP, out error) == 1 ? 0 : 21;
  }
}`

/** No quote of any kind and no line break is left, so a path can end neither its string nor the one around the C#. */
function stringLiteral(text: string): string {
  const escaped = text.replace(
    /[^\w .:/-]/g,
    unit => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )
  return `"${escaped}"`
}

const autoItSource = (libraryPath: string) => `using System;
using System.Runtime.InteropServices;
using System.Threading;

public static class ZintraAutoItX {
  const string Library = ${stringLiteral(libraryPath)};

  [DllImport(Library, CallingConvention = CallingConvention.StdCall)]
  static extern void AU3_Init();
  [DllImport(Library, CallingConvention = CallingConvention.StdCall, CharSet = CharSet.Unicode)]
  static extern void AU3_Send(string keys, int mode);
  [DllImport(Library, CallingConvention = CallingConvention.Cdecl)]
  static extern int AU3_error();

  static bool Send(string token, string direction) {
    AU3_Send("{" + token + " " + direction + "}", 0);
    return AU3_error() == 0;
  }

  public static int Press(string token, int holdMs) {
    AU3_Init();
    int exitCode = 0;
    try {
      if (Send(token, "down")) Thread.Sleep(holdMs);
      else exitCode = 22;
    } catch (Exception) {
      exitCode = 24;
    }
    try {
      if (!Send(token, "up") && exitCode == 0) exitCode = 23;
    } catch (Exception) {
      if (exitCode != 24) exitCode = 23;
    }
    return exitCode;
  }

  public static int Release(string token) {
    AU3_Init();
    try {
      return Send(token, "up") ? 0 : 23;
    } catch (Exception) {
      return 24;
    }
  }
}`

/** Progress notes would land on the error stream, and be taken for an error. */
const script = (source: string, call: string) => `$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
Add-Type -TypeDefinition @'
${source}
'@
exit (${call})`

const KEYEVENTF_EXTENDEDKEY = 1

function keyAndFlags(key: string): string {
  const { virtualKey, isExtended } = codesOf(key)
  return `${virtualKey}, ${isExtended ? KEYEVENTF_EXTENDEDKEY : 0}`
}

export function buildSendInputScript(key: string, holdMs: number): string {
  return script(SEND_INPUT, `[ZintraSendInput]::Press(${keyAndFlags(key)}, ${cleanHoldMs(holdMs)})`)
}

export function buildSendInputReleaseScript(key: string): string {
  return script(SEND_INPUT, `[ZintraSendInput]::Release(${keyAndFlags(key)})`)
}

export function buildAutoItScript(key: string, holdMs: number, libraryPath: string): string {
  const call = `[ZintraAutoItX]::Press("${codesOf(key).token}", ${cleanHoldMs(holdMs)})`
  return script(autoItSource(libraryPath), call)
}

export function buildAutoItReleaseScript(key: string, libraryPath: string): string {
  return script(autoItSource(libraryPath), `[ZintraAutoItX]::Release("${codesOf(key).token}")`)
}
