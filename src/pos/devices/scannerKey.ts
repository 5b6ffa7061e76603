import { toLatinDigits } from '../../foundation/text/numbers'

/** Which signs scanners type by the keys between the letters, without and with Shift. */
const SIGNS: Record<string, string> = {
  Backquote: '`~',
  Minus: '-_',
  Equal: '=+',
  BracketLeft: '[{',
  BracketRight: ']}',
  Backslash: '\\|',
  Semicolon: ';:',
  Quote: '\'"',
  Comma: ',<',
  Period: '.>',
  Slash: '/?',
}

type PressedKey = Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey'>

/**
 * The name of a key as a scanner means it. Scanners press the keys of an English keyboard: while the computer writes
 * Arabic, their "A" would come out as "ش".
 */
export function scannerKey({ key, code, shiftKey }: PressedKey): string {
  const [, letter] = /^Key([A-Z])$/.exec(code) ?? []
  // Some Arabic capitals are plain signs, such as "/" for "L".
  if (letter && !/^[a-z]$/i.test(key)) return shiftKey ? letter : letter.toLowerCase()
  const isForeign = /^[^ -~]+$/.test(key)
  return isForeign && code in SIGNS ? SIGNS[code][Number(shiftKey)] : toLatinDigits(key)
}
