import type { Plugin } from 'vite'

/** Gives each build an id, and lists what it holds for those who need to know. */
export function release(): Plugin {
  const build = Date.now().toString(36)
  return {
    name: 'release',
    config: () => ({ define: { 'import.meta.env.VITE_BUILD_ID': JSON.stringify(build) } }),

    generateBundle(_, bundle) {
      const files = new Set<string>()
      const collect = (name: string) => {
        const chunk = bundle[name]
        if (files.has(name) || chunk?.type !== 'chunk') return
        files.add(name)
        for (const asset of [...(chunk.viteMetadata?.importedCss ?? []), ...(chunk.viteMetadata?.importedAssets ?? [])])
          files.add(asset)
        for (const imported of [...chunk.imports, ...chunk.dynamicImports]) collect(imported)
      }
      for (const [name, chunk] of Object.entries(bundle)) {
        if (chunk.type === 'chunk' && chunk.isEntry && chunk.name === 'till') collect(name)
      }

      const emit = (fileName: string, content: unknown) =>
        this.emitFile({ type: 'asset', fileName, source: JSON.stringify(content) })
      // An open page compares this with the id that it was built with.
      emit('m/version.json', { build })
      // The till's worker (public/till-sw.js) keeps these, so that the till opens without a network.
      emit(
        'till-files.json',
        [...files].map(name => `/${name}`),
      )
    },
  }
}
