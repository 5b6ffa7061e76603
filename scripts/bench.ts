import { fork } from 'node:child_process'
import { readdir, readFile } from 'node:fs/promises'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import './bench/company/day' // before all that asks for the time
import { companyOfYears } from './bench/company/companyOfYears'
import { closeCompany } from './bench/company/openCompany'
import type { Report } from './bench/report'

/**
 * Runs scripts/bench/*.ts, or those named, and prints each figure beside its target. It judges nothing. All of them are
 * measured by some processes side by side, which leaves each cores enough.
 */
const SIDE_BY_SIDE = availableParallelism() < 8 ? 2 : 3
const SLOW_S = 20
/** Whoever waits for something that never comes would hold up all others. */
const STUCK_S = 180

const dir = join(import.meta.dirname, 'bench')
const seconds = (since: number) => Math.round((performance.now() - since) / 1000)

/** Those that need no company of ten years come while that is made. */
const needsCompany = async (name: string): Promise<boolean> =>
  (await readFile(join(dir, `${name}.ts`), 'utf8')).includes('await openCompany')

async function measure(name: string, print: (line: string) => void): Promise<void> {
  // To make it takes longer than anything that is measured.
  if (await needsCompany(name)) await companyOfYears()
  const report: Report = (figure, value, target) => {
    print(`${figure.padEnd(44)} ${value}${target ? `  (target: ${target})` : ''}`)
  }
  const began = performance.now()
  const stuck = setTimeout(() => {
    console.error(`${name} was ended after ${STUCK_S} s`)
    process.exit(1)
  }, STUCK_S * 1000)
  // Some files only help the others.
  const { default: bench }: { default?: (report: Report) => Promise<void> } = await import(join(dir, `${name}.ts`))
  await bench?.(report)
  clearTimeout(stuck)
  if (seconds(began) >= SLOW_S) print(`  (${name} took ${seconds(began)} s)`)
}

/** Makes the company of ten years in a process of its own. */
const MAKE_COMPANY = '--company'

/** Hands out the files one by one, and waits for the last. */
async function measureAll(): Promise<void> {
  const began = performance.now()
  const companyMade = new Promise<void>((done, fail) => {
    const maker = fork(import.meta.filename, [MAKE_COMPANY])
    maker.on('exit', code => (code === 0 ? done() : fail(new Error('There is no company to measure'))))
  })
  const files = (await readdir(dir)).filter(file => file.endsWith('.ts')).sort()
  const names = files.map(file => file.replace('.ts', ''))
  const needs = await Promise.all(names.map(needsCompany))
  const first = names.filter((_, place) => !needs[place])
  const afterwards = names.filter((_, place) => needs[place])

  const measurer = () =>
    new Promise<void>(done => {
      const child = fork(import.meta.filename)
      const next = async () => {
        if (first.length === 0) await companyMade
        const name = first.shift() ?? afterwards.shift()
        if (name) child.send(name)
        else child.disconnect()
      }
      child.on('message', next)
      // Without a code it was killed, as when there is no memory left.
      child.on('exit', code => {
        if (code !== 0) process.exitCode = 1
        done(code === 0 ? undefined : measurer())
      })
      next()
    })
  await Promise.all([companyMade.then(measurer), ...Array.from({ length: SIDE_BY_SIDE - 1 }, measurer)])
  console.log(`All measurements took ${seconds(began)} s  (target: under 10 minutes)`)
}

const names = process.argv.slice(2)
if (names[0] === MAKE_COMPANY) {
  await companyOfYears()
} else if (process.send) {
  process.on('message', async name => {
    const lines: string[] = []
    await measure(String(name), line => lines.push(line))
    // Those of one file stay together.
    if (lines.length > 0) console.log(lines.join('\n'))
    process.send?.('done')
  })
  process.on('disconnect', () => closeCompany().then(() => process.exit()))
} else if (names.length > 0) {
  for (const name of names) await measure(name, console.log)
  await closeCompany()
} else {
  await measureAll()
}
