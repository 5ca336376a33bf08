/** Ends with an error when the docs name a file or folder that has moved. Their paths begin anywhere, mostly in src. */
import { execSync } from 'node:child_process'
import { readFileSync } from 'node:fs'

const files = execSync('git ls-files --cached --others --exclude-standard', { encoding: 'utf8' }).split('\n')
/** A folder's name ends with a slash. */
const NAMED = /`([\w./-]+(?:\.(?:tsx?|mjs|css|md)|\w\/))`/g

for (const page of files.filter((file) => /^(README|docs\/.*|server\/README)\.md$/.test(file)))
  for (const [, path] of readFileSync(page, 'utf8').matchAll(NAMED)) {
    const isHere = (file) => (path.endsWith('/') ? `/${file}`.includes(`/${path}`) : `/${file}`.endsWith(`/${path}`))
    // No file may have this name, and the docs say so.
    if (path === 'index.ts' || files.some(isHere)) continue
    console.error(`${page} names ${path}, which is not there`)
    process.exitCode = 1
  }
