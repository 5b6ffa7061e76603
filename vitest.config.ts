import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

const WALK = /\/tests\/(lists\.\w+|stepsTwice)\.test\.ts$/

/** Short files are thought to be quick. Those that walk through every screen take longest, and would end long after all others. */
class WalksFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files)
    const walks = sorted.filter(({ moduleId }) => WALK.test(moduleId))
    const others = sorted.filter(file => !walks.includes(file))
    const first = others.findIndex(({ project }) => project === walks[0]?.project)
    return others.toSpliced(Math.max(first, 0), 0, ...walks)
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: WalksFirst },
    projects: [
      // Rules keep nothing between calls, so their files share their modules.
      {
        test: {
          name: 'rules',
          include: ['src/**/*.test.ts', 'scripts/**/*.test.ts'],
          environment: 'node',
          setupFiles: ['tests/steadyDay.ts'],
          isolate: false,
        },
      },
      // What needs a page or the client, also where it draws nothing.
      {
        test: {
          name: 'screens',
          include: ['src/**/*.test.tsx'],
          environment: 'jsdom',
          setupFiles: ['tests/steadyDay.ts', 'tests/screenSetup.ts'],
          // Each file has a page of its own, but not a process. Charts are bundled once, not read file by file.
          pool: 'vmForks',
          deps: { optimizer: { client: { enabled: true, include: ['recharts'] } } },
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'backend',
          include: ['backend/**/*.test.ts', 'supabase/**/*.test.ts'],
          exclude: ['**/*.races.test.ts'],
          environment: 'node',
          isolate: false,
          setupFiles: ['tests/steadyDay.ts', 'tests/sharedProcess.ts'],
          globalSetup: ['tests/databaseSetup.ts'],
          // Some make a database from its first table on, for which a busy machine takes long.
          testTimeout: 120_000,
          hookTimeout: 120_000,
        },
      },
      // What happens between callers at the same moment, or to strangers once it is deployed, on a real Postgres.
      {
        test: {
          name: 'races',
          include: ['supabase/**/*.races.test.ts'],
          environment: 'node',
          globalSetup: ['tests/postgresSetup.ts'],
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['tests/**/*.test.ts'],
          environment: 'node',
          isolate: false,
          setupFiles: ['tests/sharedProcess.ts'],
          globalSetup: ['tests/databaseSetup.ts', 'tests/pagesSetup.ts'],
          testTimeout: 120_000,
          hookTimeout: 120_000,
          // A loaded machine can still come between two steps of a browser. What passed only then is listed at the end.
          retry: 1,
          // A busy machine draws late, and a fault is seen all the same.
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
})
