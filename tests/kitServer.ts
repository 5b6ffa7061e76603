import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { build, preview } from 'vite'

/** Builds and serves the page of the screen kit, which is no part of the product's build. */
export async function serveKit(): Promise<{ url: string; close: () => Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), 'kit-page-'))
  const page = { configFile: false, logLevel: 'error' } as const
  await build({
    ...page,
    plugins: [react(), tailwind()],
    build: { outDir, emptyOutDir: true, rolldownOptions: { input: resolve('kit.html') } },
  })
  const server = await preview({ ...page, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  return {
    url: `${server.resolvedUrls?.local[0]}kit.html`,
    async close() {
      await server.close()
      await rm(outDir, { recursive: true })
    },
  }
}
