import { resolve } from 'node:path'
import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { lightClient } from './scripts/lightClient.ts'
import { localBackend } from './scripts/localBackend.ts'
import { release } from './scripts/release.ts'

const page = (path: string) => resolve(import.meta.dirname, path)

export default defineConfig({
  plugins: [react(), tailwind(), release(), localBackend(), lightClient()],
  build: {
    target: 'es2022',
    rolldownOptions: {
      input: {
        tenant: page('index.html'),
        employee: page('m/index.html'),
        till: page('till/index.html'),
        owner: page('owner.html'),
        download: page('app/index.html'),
      },
    },
  },
})
