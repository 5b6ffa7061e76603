import { afterAll, vi } from 'vitest'

/** Files share their processes, because each new one would compile the database first. What a file changes ends with it. */
afterAll(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.resetModules()
})
