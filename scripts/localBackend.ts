import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

/** Where `npm start` told that it listens. */
const ADDRESS = join(process.env.DATA_DIR ?? '.data', 'address')
const BACKEND = existsSync(ADDRESS) ? readFileSync(ADDRESS, 'utf8') : 'http://127.0.0.1:4173'

/** Under `npm run dev`, pages talk to the backend that `npm start` runs beside it, unless the hosted service is named. */
export function localBackend(): Plugin {
  let hosted = false
  return {
    name: 'local-backend',
    apply: 'serve',
    config: () => ({
      // Each page has its own address, and no other stands in for one that is missing.
      appType: 'mpa',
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
    configureServer({ config, middlewares }) {
      middlewares.use(({ url = '' }, response, next) => {
        const [path, search] = url.split(/(?=\?)/)
        // Hosts of static files find a folder without its slash.
        if (!/^\/\w+$/.test(path) || !existsSync(join(config.root, path, 'index.html'))) return next()
        response.writeHead(302, { location: `${path}/${search ?? ''}` }).end()
      })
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
