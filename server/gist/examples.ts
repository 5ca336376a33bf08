/**
 * What people say, by what they want: each file in `examples` holds the sentences of one gist, a line each. Behind a tab
 * stands what the record that comes of it is called, in words of the sentence.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { clue, lettersOf } from './clues.ts'

const FOLDER = join(import.meta.dirname, 'examples')

export const GISTS = readdirSync(FOLDER).map((name) => name.replace('.txt', ''))

interface Example {
  gist: string
  text: string
  title?: string
}

const linesOf = (gist: string) =>
  readFileSync(join(FOLDER, `${gist}.txt`), 'utf8')
    .split('\n')
    .filter(Boolean)

function read(): Example[] {
  const examples = GISTS.flatMap((gist) =>
    linesOf(gist).map((line) => {
      const [text = '', title] = line.split('\t')
      return { gist, text, title, place: clue(...lettersOf(text)) }
    }),
  )
  // Mixed, or the last gist would count most; a new one changes nothing of the others' order.
  return examples.sort((one, other) => one.place - other.place)
}

let examples: Example[] | undefined
export const readExamples = (): readonly Example[] => (examples ??= read())
