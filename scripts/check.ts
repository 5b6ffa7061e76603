/*
 * Checks the imports in this process, then runs the other checks side by side as commands. One
 * flag gathers the failures of both, and it decides the exit code only after the last command has
 * ended.
 */
import { spawn } from 'node:child_process'
import { importsOf, mixedUpFiles, wrongImports } from './checkImports'
import { projectFiles } from './projectFiles'

/** Everything that can be told of the code without running it. */
const CHECKS: Record<string, string> = {
  types: 'tsc',
  'lint and format': `biome ci --error-on-warnings --colors=${process.stdout.isTTY ? 'force' : 'off'}`,
  'unused code': 'knip',
  'rules that only tests call': 'knip --production --include files,exports --tags=-spare',
  'row types match the database': 'tsx scripts/schemaTypes.ts --check',
  texts: 'tsx scripts/checkTexts.ts',
}

function run(command: string): Promise<{ ok: boolean; output: string }> {
  return new Promise(done => {
    // The command is split at each space, so no argument may hold one. On Windows npx is a script
    // that needs a shell to start.
    const child = spawn('npx', command.split(' '), { shell: process.platform === 'win32' })
    let output = ''
    child.stdout.on('data', chunk => (output += chunk))
    child.stderr.on('data', chunk => (output += chunk))
    // A process ended by a signal has the code null, which counts as failed too.
    child.on('close', code => done({ ok: code === 0, output }))
  })
}

const files = projectFiles()
const wrong = [...wrongImports(importsOf(files)), ...mixedUpFiles(files)]
let failed = wrong.length > 0
console.log(
  `${wrong.length ? '✗' : '✓'} imports go one way, and to one file${wrong.map(line => `\n  ${line}`).join('')}`,
)

await Promise.all(
  Object.entries(CHECKS).map(async ([name, command]) => {
    const { ok, output } = await run(command)
    failed ||= !ok
    console.log(ok ? `✓ ${name}` : `✗ ${name}\n${output}`)
  }),
)
process.exit(failed ? 1 : 0)
