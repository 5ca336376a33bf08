/** Finds a browser for the browser tests. Running this file installs one if there is none. */
import { execSync, spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'

const NAMES = ['chromium', 'google-chrome', 'google-chrome-stable', 'chromium-browser']
const ON_A_MAC = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'

/** Some browsers are installed but don't start, because a library of the system is missing. */
const starts = (program: string) => spawnSync(program, ['--version'], { stdio: 'ignore' }).status === 0

/** This browser opens no window. Tests take half as much CPU time in it as in a normal browser. */
const SHELL = 'chromium-headless-shell'

/** Measurements set `isWhole`, because they need a normal browser, as users have it. */
export function findBrowser({ isWhole = false } = {}) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const names = isWhole ? NAMES : [SHELL, ...NAMES]
  const installed = names.flatMap((name) => folders.map((folder) => join(folder, name)))
  const programs = [process.env.CHROMIUM, ...installed, ON_A_MAC, chromium.executablePath()]
  return programs.find((program) => program && existsSync(program) && starts(program))
}

function install() {
  const isRoot = process.getuid?.() === 0
  const isDebian = existsSync('/etc/debian_version') && !/^ID=ubuntu/m.test(readFileSync('/etc/os-release', 'utf8'))
  const debiansOwn =
    'apt-get update -qq && apt-get install -yqq --no-install-recommends chromium chromium-headless-shell >/dev/null'
  // As root, Playwright can also install the system libraries that the browser needs.
  const playwrights = `npx playwright install ${isRoot ? '--with-deps ' : ''}chromium`
  console.log('Installing a browser for the browser tests …')
  execSync(isRoot && isDebian ? debiansOwn : playwrights, {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
}

if (import.meta.filename === process.argv[1] && !findBrowser()) {
  try {
    install()
  } catch {
    // The error has already been printed.
  }
  if (!findBrowser()) {
    console.error('\nThe browser tests need Chromium or Chrome: install one, or name its program in CHROMIUM.\n')
    process.exit(1)
  }
}
