import { readFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'

export interface Import {
  file: string
  target: string
}

/** What the given files under src/ import from there. */
export const importsOf = (files: string[]): Import[] =>
  files
    .filter(file => /^src\/.*\.tsx?$/.test(file))
    .flatMap(file => {
      const imports = readFileSync(file, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'(\.[^']+)'/g)
      return [...imports].map(([, path]) => ({ file, target: relative('.', resolve(dirname(file), path)) }))
    })
    .filter(({ target }) => target.startsWith('src/'))

/** Imports go one way: the foundation, then the modules, then the shell that mounts them. */
function layer(file: string): number {
  if (file.startsWith('src/foundation/')) return 0
  if (file.startsWith('src/shell/')) return 2
  return 1
}

/** Rooms of the foundation that need only each other and texts, so that all its others can stand on them. */
const GROUND = ['access', 'backend', 'forms', 'kit']

/** How high a room of the foundation stands. What lies beside its rooms may need all of them, and they it. */
function storey(file: string): number | undefined {
  const room = /^src\/foundation\/([^/]+)\//.exec(file)?.[1]
  if (!room) return undefined
  return room === 'text' ? 0 : GROUND.includes(room) ? 1 : 2
}

const isAbove = (target: string, file: string) =>
  layer(target) > layer(file) || (storey(target) ?? 0) > (storey(file) ?? 2)

/** The folder of a module; none for what modules share or are mounted by. */
const moduleOf = (file: string) => (layer(file) === 1 ? /^src\/([^/]+)\//.exec(file)?.[1] : undefined)

/** The imports that go against the layers, and those by which modules need each other, a line each. */
export function wrongImports(imports: Import[]): string[] {
  const needs = new Map<string, Set<string>>()
  for (const { file, target } of imports) {
    const [from, to] = [moduleOf(file), moduleOf(target)]
    if (from && to && from !== to) needs.set(from, (needs.get(from) ?? new Set()).add(to))
  }
  function leadsTo(from: string, to: string, seen = new Set<string>()): boolean {
    if (from === to) return true
    if (seen.has(from)) return false
    seen.add(from)
    return [...(needs.get(from) ?? [])].some(next => leadsTo(next, to, seen))
  }
  return imports.flatMap(({ file, target }) => {
    if (isAbove(target, file)) return [`${file} imports ${target}`]
    const [from, to] = [moduleOf(file), moduleOf(target)]
    if (!from || !to || from === to || !leadsTo(to, from)) return []
    return [`${file} imports ${target}, and ${to} needs ${from} as well`]
  })
}

/** Files that Macs and Windows don't tell apart: an import of one finds the other there. */
export function mixedUpFiles(files: string[]): string[] {
  const names = new Map<string, string>()
  return files.flatMap(file => {
    const name = file.replace(/\.\w+$/, '')
    const other = names.get(name.toLowerCase()) ?? name
    names.set(name.toLowerCase(), name)
    return other === name ? [] : [`${file} is another file than ${other} only by its capitals`]
  })
}
