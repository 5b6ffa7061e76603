import { ARABIC, withCodes } from './ltr'

/** An amount stands on one line with its currency, wherever the sentence around it breaks. */
export const unbroken = (value: string): string => value.replace(/(\d) (?=[A-Z]{3}\b)/g, '$1\u00a0')

/**
 * Puts values in place of the {name} tokens of a text; a missing value leaves nothing behind. Between Arabic words a date
 * or a code would be read from its end.
 */
export function fillTemplate(
  text: string | null | undefined,
  values: Record<string, string | number | null | undefined> = {},
): string {
  const kept = text && ARABIC.test(text) ? withCodes : String
  return (text ?? '').replace(/\{(\w+)\}/g, (_, name: string) => kept(unbroken(String(values[name] ?? ''))))
}
