import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { closeCompany } from './bench/company/openCompany'
import type { Report } from './bench/report'

/** Runs scripts/bench/*.ts, or those named, and prints each figure beside its target. It judges nothing. */
const dir = join(import.meta.dirname, 'bench')
const names = process.argv.slice(2)
const report: Report = (name, figure, target) => {
  console.log(`${name.padEnd(44)} ${figure}${target ? `  (target: ${target})` : ''}`)
}

const SLOW_S = 20
const seconds = (since: number) => Math.round((performance.now() - since) / 1000)
const began = performance.now()
for (const file of (await readdir(dir)).filter(file => file.endsWith('.ts')).sort()) {
  const name = file.replace('.ts', '')
  if (names.length && !names.includes(name)) continue
  // Some files only help the others.
  const { default: bench }: { default?: (report: Report) => Promise<void> } = await import(join(dir, file))
  const asked = performance.now()
  await bench?.(report)
  if (seconds(asked) >= SLOW_S) console.log(`  (${name} took ${seconds(asked)} s)`)
}
await closeCompany()
if (!names.length) report('All measurements', `${seconds(began)} s`, 'under 10 minutes')
