import { withoutMarks } from '../../text/ltr'

/** Also a percentage, or an amount with its currency. */
const NUMBER = /^[+-]?(\d[\d,]*)?(\.\d+)?(%|\s[A-Z]{3})?$/
const PHONE = /^\+\d[\d ()-]*$/

/**
 * A text as files for spreadsheets hold it. No lookup finds one with invisible marks, and none may run as a formula: what
 * could start one gets an apostrophe in front.
 */
export function harmlessText(marked: string): string {
  const text = withoutMarks(marked)
  const risky = /^[=@]/.test(text) || (/^[+\-\t\r\n]/.test(text) && !NUMBER.test(text) && !PHONE.test(text))
  return risky ? `'${text}` : text
}

/** A field of files that quote all of theirs. */
export const quotedField = (text: string): string => `"${harmlessText(text).replaceAll('"', '""')}"`
