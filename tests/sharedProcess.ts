import { afterAll, vi } from 'vitest'

/** Files with a database share their processes, because each new one would compile it first. What a file changes ends with it. */
afterAll(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.resetModules()
})
