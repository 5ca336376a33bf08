/**
 * Fails when the docs name a file or folder that doesn't exist. Their paths may leave out the beginning, such as
 * "src/".
 */
import { execSync } from 'node:child_process'
import { readFileSync } from 'node:fs'

const files = execSync('git ls-files --cached --others --exclude-standard', { encoding: 'utf8' }).split('\n')
/** Matches the path of a file, or of a folder if it ends with a slash. */
const NAMED = /`([\w./-]+(?:\.(?:tsx?|mjs|css|md)|\w\/))`/g

for (const page of files.filter((file) => /^(README|docs\/.*|server\/README)\.md$/.test(file)))
  for (const [, path] of readFileSync(page, 'utf8').matchAll(NAMED)) {
    const isHere = (file) => (path.endsWith('/') ? `/${file}`.includes(`/${path}`) : `/${file}`.endsWith(`/${path}`))
    // The docs name `index.ts` only to say that there must be none.
    if (path === 'index.ts' || files.some(isHere)) continue
    console.error(`${page} names ${path}, which is not there`)
    process.exitCode = 1
  }
