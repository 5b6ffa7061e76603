import { readFileSync } from 'node:fs'
import { dirname, relative, resolve } from 'node:path'

/** Imports go one way: the foundation, then the modules, then the shell that mounts them. */
function layer(file: string): number {
  if (file.startsWith('src/foundation/')) return 0
  if (file.startsWith('src/shell/')) return 2
  return 1
}

/** The imports of the given files under src/ that go against the layers, a line each. */
export function wrongImports(files: string[]): string[] {
  return files
    .filter(file => /^src\/.*\.tsx?$/.test(file))
    .flatMap(file => {
      const imports = readFileSync(file, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'(\.[^']+)'/g)
      return [...imports].flatMap(([, path]) => {
        const target = relative('.', resolve(dirname(file), path))
        return target.startsWith('src/') && layer(target) > layer(file) ? [`${file} imports ${target}`] : []
      })
    })
}
