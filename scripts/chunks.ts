import type { Rolldown } from 'vite'

type Graph = Rolldown.ChunkingContext
type NameOf = (id: string) => string | null

/** The frame around all screens, with the home page. */
const FRAME = 'shell/root/WorkspaceRoot'
/** What so many screens share comes with the first of them. */
const MANY_SCREENS = 6

/**
 * Puts modules that are loaded together into one file, since on a slow line each file costs a round trip. No page loads
 * what it can never need: modules share a file only where the same pages reach them.
 */
export function sharedChunks(pages: string[]): Rolldown.CodeSplittingOptions {
  let nameOf: NameOf | undefined
  const name = (id: string, graph: Graph) => {
    nameOf ??= namesByUse(pages, graph)
    return nameOf(id)
  }
  return { includeDependenciesRecursively: false, groups: [{ name, debugName: 'shared by pages' }] }
}

function namesByUse(pages: string[], graph: Graph): NameOf {
  const icons = iconImports(graph)
  const imports = (id: string) => icons(id) ?? graph.getModuleInfo(id)?.importedIds ?? []
  const later = (id: string) => graph.getModuleInfo(id)?.dynamicallyImportedIds ?? []

  const starts = pages.map(page => reached([page], imports))
  const reach = pages.map(page => reached([page], id => [...imports(id), ...later(id)]))
  const screens = new Set(reach.flatMap(ids => [...ids].flatMap(later)))
  const screen = (file: string) => {
    const found = [...screens].find(id => id.endsWith(`/src/${file}.tsx`))
    if (!found) throw new Error(`${file}.tsx is no screen that is loaded on first use any more`)
    return found
  }
  const frame = reached([screen(FRAME)], imports)
  const uses = new Map<string, number>()
  for (const one of screens) for (const id of reached([one], imports)) uses.set(id, (uses.get(id) ?? 0) + 1)

  function group(id: string): string | undefined {
    if (starts[0].has(id)) return 'start'
    if (frame.has(id)) return 'frame'
    if ((uses.get(id) ?? 0) >= MANY_SCREENS) return 'shared'
    if (id.includes('/lucide-react/')) return 'icons'
    if (starts.some(ids => ids.has(id))) return 'page'
  }

  return id => {
    const kind = group(id)
    // Whoever imports the file that holds a page's own start would start that page.
    if (!kind || pages.includes(id) || id.endsWith('/main.tsx')) return null
    const among = (sets: Set<string>[]) => sets.map(ids => (ids.has(id) ? 1 : 0)).join('')
    return `${kind}-${among(starts)}-${among(reach)}`
  }
}

/** All that follows from some modules, with these. */
function reached(from: string[], next: (id: string) => string[]): Set<string> {
  const found = new Set(from)
  for (const id of found) for (const other of next(id)) found.add(other)
  return found
}

/** What a module imports, with the icons that it names. Their package exports all from one file, as if each were used. */
function iconImports(graph: Graph): (id: string) => string[] | undefined {
  let files: Map<string, string> | undefined
  const filesOf = (barrel: string) => {
    const lines = (graph.getModuleInfo(barrel)?.code ?? '').matchAll(
      /export\s*\{([^}]*)\}\s*from\s*["']\.\/([^"']+)["']/g,
    )
    return new Map(
      [...lines].flatMap(([, names, file]) =>
        names.split(',').map(name => [name.replace(/^.* as /, '').trim(), barrel.replace(/[^/]+$/, file)] as const),
      ),
    )
  }
  return id => {
    const module = graph.getModuleInfo(id)
    const barrel = module?.importedIds.find(other => other.endsWith('/lucide-react.mjs'))
    if (!module || !barrel) return
    files ??= filesOf(barrel)
    const named = [...(module.code ?? '').matchAll(/import\s*\{([^}]*)\}\s*from\s*["']lucide-react["']/g)]
      .flatMap(([, names]) => names.split(','))
      .flatMap(name => files?.get(name.replace(/ as .*$/, '').trim()) ?? [])
    return [...module.importedIds.filter(other => other !== barrel), ...named]
  }
}
