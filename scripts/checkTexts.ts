import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { TEXT_TABLES } from '../src/foundation/text/dictionary'
import type { Texts } from '../src/foundation/text/lookup'

const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join(' ')

/** What is wrong with tables of texts, a line each. */
export function textFaults(tables: Record<string, Texts>): string[] {
  const tableOf = new Map<string, string>()
  return Object.entries(tables).flatMap(([table, texts]) =>
    Object.entries(texts).flatMap(([key, [ar, en]]) => {
      const faults = []
      if (tableOf.has(key)) faults.push(`${key} is defined in ${tableOf.get(key)} and in ${table}`)
      if (!ar.trim() || !en.trim()) faults.push(`${key} has a text in one language only`)
      else if (placeholders(ar) !== placeholders(en))
        faults.push(`${key} has other placeholders in Arabic than in English`)
      tableOf.set(key, table)
      return faults
    }),
  )
}

/** The keys that code looks up by name, as in t('save') or t(open ? 'close' : 'view'). */
export function lookedUpKeys(code: string): string[] {
  const calls = code.matchAll(/\bt\(([^()]*)\)/g)
  return [...calls].flatMap(([, argument]) => [...argument.matchAll(/(?:^|[?:])\s*'([^']*)'/g)].map(([, key]) => key))
}

function missingTexts(): string[] {
  const known = new Set(Object.values(TEXT_TABLES).flatMap(texts => Object.keys(texts)))
  const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', 'src'], { encoding: 'utf8' }).split('\n')
  return (
    files
      .filter(file => /\.tsx?$/.test(file) && !/\.test\./.test(file))
      // The owner console has dictionaries of its own.
      .filter(file => !file.startsWith('src/owner/'))
      .flatMap(file =>
        lookedUpKeys(readFileSync(file, 'utf8'))
          .filter(key => !known.has(key))
          .map(key => `${file} looks up ${key}, which has no text`),
      )
  )
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const faults = [...textFaults(TEXT_TABLES), ...missingTexts()]
  for (const fault of faults) console.log(fault)
  process.exitCode = faults.length ? 1 : 0
}
