import { appendFileSync, readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Gives each build an id, and lists what it holds for those who need to know. */
export function release(): Plugin {
  const build = Date.now().toString(36)
  return {
    name: 'release',
    config: () => ({ define: { 'import.meta.env.VITE_BUILD_ID': JSON.stringify(build) } }),

    generateBundle(_, bundle) {
      /** The files of an entry, with all that it may load later. */
      function filesOf(entry: string): string[] {
        const files = new Set<string>()
        const collect = (name: string) => {
          const chunk = bundle[name]
          if (files.has(name) || chunk?.type !== 'chunk') return
          files.add(name)
          const { importedCss = [], importedAssets = [] } = chunk.viteMetadata ?? {}
          for (const asset of [...importedCss, ...importedAssets]) files.add(asset)
          for (const imported of [...chunk.imports, ...chunk.dynamicImports]) collect(imported)
        }
        for (const [name, chunk] of Object.entries(bundle)) {
          if (chunk.type === 'chunk' && chunk.isEntry && chunk.name === entry) collect(name)
        }
        return [...files].map(name => `/${name}`)
      }

      const emit = (fileName: string, content: unknown) =>
        this.emitFile({ type: 'asset', fileName, source: JSON.stringify(content) })
      // An open page compares this with the id that it was built with.
      emit('m/version.json', { build })
      // The workers (public/keep-page.js) keep these, so that the pages open without a network.
      emit('till-files.json', filesOf('till'))
      emit('m/files.json', [...filesOf('employee'), '/m/icons/navo-192-v4.png'])
    },

    // Vite names the licences of what scripts import, and this font comes by a stylesheet.
    writeBundle({ dir }) {
      const license = readFileSync('node_modules/@fontsource/orbitron/LICENSE')
      appendFileSync(`${dir}/licenses.md`, `\n## Orbitron\n\n${license}`)
    },
  }
}
