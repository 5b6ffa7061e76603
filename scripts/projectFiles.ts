import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'

/** The project's own files, those of a change that isn't committed yet included. */
export const projectFiles = (folder = '.'): string[] =>
  execFileSync('git', ['ls-files', '-co', '--exclude-standard', folder], { encoding: 'utf8' })
    .split('\n')
    .filter(file => file && existsSync(file))
