import type { Lang } from '../foundation/text/language'
import { type ConsoleKey, consoleText } from './texts'

/** Why an edge function did nothing, by the code that it answered with. */
export function edgeErrorText(lang: Lang, code: string): string {
  const key = `err_${code}`
  const known = (key: string): key is ConsoleKey => Object.hasOwn(consoleText.table, key)
  return known(key) ? consoleText(lang, key) : code || consoleText(lang, 'err_generic')
}
