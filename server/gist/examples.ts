/**
 * What people say, by what they want: each file in `examples` holds the sentences of one gist, a line each. Behind a tab
 * stands what the record that comes of it is called, in words of the sentence.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

export const EXAMPLES = join(import.meta.dirname, 'examples')

export interface Example {
  gist: string
  text: string
  title?: string
}

export const readExamples = (): Example[] =>
  readdirSync(EXAMPLES).flatMap((name) =>
    readFileSync(join(EXAMPLES, name), 'utf8')
      .split('\n')
      .filter(Boolean)
      .map((line) => {
        const [text = '', title] = line.split('\t')
        return { gist: name.replace('.txt', ''), text, title }
      }),
  )

/** So many are learnt in a few milliseconds, after which others may have their turn. */
export const AT_ONCE = 100

/** Puts them into another order, the same each time. */
export function shuffle(examples: unknown[], random: () => number): void {
  for (let at = examples.length - 1; at > 0; at--) {
    const other = Math.floor(random() * (at + 1))
    ;[examples[at], examples[other]] = [examples[other]!, examples[at]!]
  }
}

export function randomFrom(seed: number): () => number {
  let last = seed
  return () => (last = (last * 48_271) % 2_147_483_647) / 2_147_483_647
}
