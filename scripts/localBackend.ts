import type { Plugin } from 'vite'

const BACKEND = `http://127.0.0.1:${process.env.PORT ?? 4173}`

/** Under `npm run dev`, pages talk to the backend that `npm start` runs beside it, unless the hosted service is named. */
export function localBackend(): Plugin {
  let hosted = false
  return {
    name: 'local-backend',
    apply: 'serve',
    config: () => ({
      server: {
        proxy: Object.fromEntries(
          ['/auth/v1', '/rest/v1', '/storage/v1', '/functions/v1'].map(path => [path, BACKEND]),
        ),
        watch: { ignored: ['**/.cache/**', '**/.data/**'] },
        // Vite would serve the companies' data like any other file of the project.
        fs: { deny: ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '**/.data/**'] },
      },
    }),
    configResolved({ env }) {
      hosted = !!env.VITE_SUPABASE_URL
    },
    async transformIndexHtml(html) {
      if (hosted) return html
      const served = await fetch(BACKEND).then(
        page => page.text(),
        () => '',
      )
      const [script] = /<script>window\.__NAVO_BACKEND__.*?<\/script>/.exec(served) ?? []
      // Pages of the screen kit do without one.
      if (!script) console.warn(`No backend answers at ${BACKEND}: run "npm start" beside this`)
      return script ? html.replace('<head>', `<head>${script}`) : html
    },
  }
}
