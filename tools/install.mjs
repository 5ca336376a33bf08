/** Installs the packages when the lock file is newer than what stands in node_modules. */
import { execSync } from 'node:child_process'
import { statSync } from 'node:fs'

const changedAt = (file) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
// npm writes the second file last
if (changedAt('package-lock.json') > changedAt('node_modules/.package-lock.json'))
  execSync(`npm ${process.env.CI ? 'ci' : 'install'} --include=dev --no-audit --no-fund`, { stdio: 'inherit' })
