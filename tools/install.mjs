/** Installs the packages when the lock file is newer than node_modules. Refuses versions of Node before 20. */
import { execSync } from 'node:child_process'
import { statSync } from 'node:fs'

if (parseInt(process.versions.node) < 20) {
  console.error(`岚汐记 needs Node 20.19 or newer, not ${process.version}`)
  process.exit(1)
}

const changedAt = (file) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
// npm writes `node_modules/.package-lock.json` last. If an installation was interrupted, this file is older or missing,
// and the installation is repeated.
if (changedAt('package-lock.json') > changedAt('node_modules/.package-lock.json')) {
  // Some packages ask for a newer Node than they need, and npm would warn of each.
  const options = '--include=dev --no-audit --no-fund --loglevel=error'
  execSync(`npm ${process.env.CI ? 'ci' : 'install'} ${options}`, { stdio: 'inherit' })
}
