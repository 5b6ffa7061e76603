import { readFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { MODULE_TABLES, TEXT_TABLES } from '../src/foundation/text/dictionary'
import { COUNT_PLACE } from '../src/foundation/text/fillCounts'
import type { Texts } from '../src/foundation/text/lookup'
import { projectFiles } from './projectFiles'

const placeholders = (text: string) => (text.replace(COUNT_PLACE, '{$1}').match(/\{\w+\}/g) ?? []).sort().join(' ')

/** Whether each count with forms has as many as its language needs. */
const countsRight = (text: string, numbers: number[]) =>
  [...text.matchAll(COUNT_PLACE)].every(([, , forms]) => numbers.includes(forms.split('|').length))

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
      else if (!countsRight(ar, [4, 5]) || !countsRight(en, [2]))
        faults.push(`${key} in ${table} needs two forms of a count in English, and four or five in Arabic`)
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

const ALL_TEXTS = join('src', 'foundation', 'text', 'dictionary.ts')

/**
 * The frame is there before the tables of modules. Finds what it, or a file that comes with it, says out of them. What it
 * loads later by `lazyScreen` can come before them, too; `moduleScreen` waits for them.
 * `sources` are the files under src/ by their paths.
 */
export function earlyTexts(sources: Map<string, string>, late: Texts): string[] {
  const faults: string[] = []
  const frame = new Set([...sources.keys()].filter(file => /^src\/shell\/(?!modules\/)/.test(file)))
  for (const file of frame) {
    const code = sources.get(file)!
    const imports = [
      ...code.matchAll(/^import (?!type )[^'(]*'(\.[^']+)'/gm),
      ...code.matchAll(/\blazyScreen\(\s*\(\) => import\('(\.[^']+)'/g),
    ]
    for (const [, path] of imports) {
      const target = [`${path}.ts`, `${path}.tsx`]
        .map(name => join(dirname(file), name))
        .find(name => sources.has(name))
      if (target === ALL_TEXTS) faults.push(`${file} brings the texts of all modules along with the frame`)
      else if (target) frame.add(target)
    }
  }
  const early = [...frame].flatMap(file =>
    [...sources.get(file)!.matchAll(/\bt\(([^()]*)\)/g)]
      .flatMap(([, said]) => [...said.matchAll(/'(\w+)'/g)])
      .filter(([, key]) => Object.hasOwn(late, key))
      .map(([, key]) => `${file} says ${key} before the texts of modules are there`),
  )
  return [...faults, ...early]
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const files = projectFiles('src')
  const code = files.filter(file => /(?<!\.test)\.tsx?$/.test(file))
  const faults = [
    ...textFaults(TEXT_TABLES),
    ...(await moduleFaults(files)),
    ...earlyTexts(
      new Map(code.map(file => [file, readFileSync(file, 'utf8')])),
      Object.assign({}, ...Object.values(MODULE_TABLES)),
    ),
  ]
  for (const fault of faults) console.log(fault)
  process.exitCode = faults.length ? 1 : 0
}
