/**
 * The training examples. Each file in `examples` has the sentences of one gist (intent), one on each line. After a tab
 * follows the title of the record that the sentence creates, in words of the sentence.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { feature, lettersOf } from './features.ts'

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
      return { gist, text, title, place: feature(...lettersOf(text)) }
    }),
  )
  // Sorted by a hash, which mixes the gists: otherwise the last one would have the most influence. A new sentence
  // doesn't change the order of the others.
  return examples.sort((one, other) => one.place - other.place)
}

let examples: Example[] | undefined
export const readExamples = (): readonly Example[] => (examples ??= read())
