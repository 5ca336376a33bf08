/**
 * The training examples. Each file in `intents/examples` has the sentences of one intent, one on each line. If a
 * sentence creates a record, its line also has a tab and the record's title, in words of the sentence.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { characterCodes, hashOf } from './textFeatures.ts'

const FOLDER = join(import.meta.dirname, '../examples')

export const INTENTS = readdirSync(FOLDER).map((name) => name.replace('.txt', ''))

interface LabelledSentence {
  intent: string
  text: string
  title?: string
}

const linesOf = (intent: string) =>
  readFileSync(join(FOLDER, `${intent}.txt`), 'utf8')
    .split('\n')
    .filter(Boolean)

function read(): LabelledSentence[] {
  const examples = INTENTS.flatMap((intent) =>
    linesOf(intent).map((line) => {
      const [text = '', title] = line.split('\t')
      return { intent, text, title, place: hashOf(...characterCodes(text)) }
    }),
  )
  // Sorted by a hash, which mixes the intents: otherwise the last one would have the most influence. A new sentence
  // doesn't change the order of the others.
  return examples.sort((one, other) => one.place - other.place)
}

let examples: LabelledSentence[] | undefined
export const trainingExamples = (): readonly LabelledSentence[] => (examples ??= read())
