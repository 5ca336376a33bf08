/** What takes seconds to learn, and is then kept beside the packages until an example changes. */
import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { deserialize, serialize } from 'node:v8'
import { EXAMPLES } from './examples.ts'

const KEPT = join(import.meta.dirname, '../../node_modules/.cache/gist')

let known: string | undefined
/** Of all that is learnt from, and how. */
function version(): string {
  if (known) return known
  const hash = createHash('sha256').update(process.version)
  for (const folder of [import.meta.dirname, EXAMPLES])
    for (const name of readdirSync(folder).sort())
      if (/\.(?:ts|txt)$/.test(name)) hash.update(name).update(readFileSync(join(folder, name)))
  return (known = hash.digest('hex').slice(0, 20))
}

function recall(name: string): unknown {
  try {
    return deserialize(readFileSync(join(KEPT, `${name}-${version()}`)))
  } catch {
    return undefined
  }
}

/** Others may read it, or write the same, at this moment. */
function keep(name: string, learnt: unknown): void {
  try {
    mkdirSync(KEPT, { recursive: true })
    for (const older of readdirSync(KEPT)) if (older.startsWith(name)) rmSync(join(KEPT, older))
    const written = join(KEPT, `new-${name}-${process.pid}-${Math.random()}`)
    writeFileSync(written, serialize(learnt))
    renameSync(written, join(KEPT, `${name}-${version()}`))
  } catch {
    // It is learnt again the next time.
  }
}

/** `soon` learns it bit by bit beside all other work, `now` finishes what is left of it. */
export function learning<Learnt>(
  name: string,
  learn: () => Generator<void, Learnt>,
): { soon: () => void; now: () => Learnt } {
  let run: Generator<void, Learnt> | undefined
  let learnt: Learnt | undefined
  const go = () => {
    if (!run) {
      learnt = recall(name) as Learnt | undefined
      run = learn()
      return
    }
    const { done, value } = run.next()
    if (!done) return
    // What has failed once would be asked for ever.
    if (!value) throw new Error(`nothing learnt of ${name}`)
    learnt = value
    keep(name, value)
  }
  const soon = () => {
    if (learnt) return
    go()
    setTimeout(soon).unref()
  }
  return {
    soon,
    now() {
      while (!learnt) go()
      return learnt
    },
  }
}
