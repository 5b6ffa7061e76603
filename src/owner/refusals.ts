import type { Lang } from '../foundation/text/language'
import { type ConsoleKey, consoleText } from './texts'

/** Why an edge function did nothing, by the code that it answered with and the words that a third party gave for it. */
export function edgeErrorText(lang: Lang, code: string, reason = ''): string {
  const key = `err_${code}`
  const known = (key: string): key is ConsoleKey => Object.hasOwn(consoleText.table, key)
  const text = known(key) ? consoleText(lang, key) : reason ? '' : code || consoleText(lang, 'err_generic')
  return [text, reason].filter(Boolean).join(': ')
}
