import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { cached, PROJECT_DIR } from './cache'

const SOURCES = [
  'src',
  'public',
  'm',
  'till',
  'app',
  'index.html',
  'owner.html',
  'vite.config.ts',
  'scripts/chunks.ts',
  'scripts/release.ts',
  'scripts/lightClient.ts',
  'package-lock.json',
]

/** Builds the pages when their sources have changed. Gives the folder that holds them. */
export function builtPages(log: (line: string) => void = () => {}): Promise<string> {
  return cached('pages', SOURCES, async folder => {
    log('Building the pages …')
    const vite = join(PROJECT_DIR, 'node_modules', 'vite', 'bin', 'vite.js')
    // Each build has a folder of its own here, so it need not wait for another one.
    const options = ['--outDir', folder, '--bypass-lock', '--logLevel', 'error']
    const build = spawn(process.execPath, [vite, 'build', ...options], {
      cwd: PROJECT_DIR,
      // Under the tests' own value React would be built for developers.
      env: { ...process.env, NODE_ENV: 'production' },
      stdio: ['ignore', 'inherit', 'inherit'],
    })
    const [code] = await once(build, 'close')
    if (code !== 0) throw new Error('The pages could not be built')
  })
}
