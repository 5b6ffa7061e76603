import { resolve } from 'node:path'
import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { build, preview } from 'vite'
import { cached } from '../backend/cache'

const page = { configFile: false, logLevel: 'error' } as const

/** Serves the page of the screen kit, which is no part of the product's build; built anew when its sources changed. */
export async function serveKit(): Promise<{ url: string; close: () => Promise<void> }> {
  const outDir = await cached('kit', ['src', 'kit.html', 'package-lock.json'], async folder => {
    await build({
      ...page,
      plugins: [react(), tailwind()],
      build: { outDir: folder, rolldownOptions: { input: resolve('kit.html') } },
    })
  })
  const server = await preview({ ...page, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  return { url: `${server.resolvedUrls?.local[0]}kit.html`, close: () => server.close() }
}
