import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { TEXT_TABLES } from '../src/foundation/text/dictionary'
import type { Texts } from '../src/foundation/text/lookup'
import { projectFiles } from './projectFiles'

const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join(' ')

/** What is wrong with tables of texts, a line each. */
export function textFaults(tables: Record<string, Texts>): string[] {
  const tableOf = new Map<string, string>()
  return Object.entries(tables).flatMap(([table, texts]) =>
    Object.entries(texts).flatMap(([key, [ar, en]]) => {
      const faults = []
      if (tableOf.has(key)) faults.push(`${key} is defined in ${tableOf.get(key)} and in ${table}`)
      if (!ar.trim() || !en.trim()) faults.push(`${key} in ${table} has a text in one language only`)
      else if (placeholders(ar) !== placeholders(en))
        faults.push(`${key} in ${table} has other placeholders in Arabic than in English`)
      tableOf.set(key, table)
      return faults
    }),
  )
}

/** Modules keep texts of their own; several may use the same key. */
async function moduleFaults(files: string[]): Promise<string[]> {
  const faults = files
    .filter(file => /[tT]exts\.ts$/.test(file))
    .map(async file => {
      const exported: Record<string, { table?: Texts }> = await import(pathToFileURL(resolve(file)).href)
      return Object.values(exported).flatMap(({ table }) => (table ? textFaults({ [file]: table }) : []))
    })
  return (await Promise.all(faults)).flat()
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const files = projectFiles('src')
  const faults = [...textFaults(TEXT_TABLES), ...(await moduleFaults(files))]
  for (const fault of faults) console.log(fault)
  process.exitCode = faults.length ? 1 : 0
}
