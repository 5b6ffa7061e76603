import type { Reporter, TestModule } from 'vitest/node'

const SHOWN = 15

const seconds = (ms: number) => `${(ms / 1000).toFixed(1).padStart(7)} s`

/** What a file takes: its tests and all that comes before them. */
function timeOf(module: TestModule): number {
  const { environmentSetupDuration, prepareDuration, collectDuration, setupDuration, duration } = module.diagnostic()
  return environmentSetupDuration + prepareDuration + collectDuration + setupDuration + duration
}

/** Ends a run with what passed only at a second try, the slowest files, and what each project took over all its workers. */
export default class SlowestReporter implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]): void {
    for (const module of modules) {
      for (const test of module.children.allTests()) {
        if (test.diagnostic()?.flaky)
          console.log('\nPassed only at the second try:', module.relativeModuleId, test.name)
      }
    }
    const files = modules.map(module => ({
      name: module.relativeModuleId,
      project: module.project.name,
      time: timeOf(module),
    }))
    console.log('\nSlowest files')
    for (const { name, time } of files.sort((a, b) => b.time - a.time).slice(0, SHOWN)) console.log(seconds(time), name)
    console.log('\nAll files of a project, one after the other')
    for (const project of new Set(files.map(file => file.project))) {
      const times = files.filter(file => file.project === project).map(({ time }) => time)
      console.log(seconds(times.reduce((sum, time) => sum + time, 0)), project, `(${times.length} files)`)
    }
  }
}
