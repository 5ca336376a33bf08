/**
 * Recognises the intent of a message, called gist, by a classifier that is trained with `examples`. To teach 小汐
 * another way of saying something, add a line there.
 */
import { Classifier, type TrainingExample } from './Classifier.ts'
import { GISTS, readExamples } from './examples.ts'
import { feature, lettersOf, MARK } from './features.ts'

/** Only the beginning of a long text is read: it is enough, and reading more would block the server. */
const MOST_LETTERS = 1000

/**
 * The features of a text: its characters, each pair of neighbouring characters, and its length, because stories are
 * longer than requests.
 */
function featuresOf(text: string): number[] {
  // Quotation marks are removed, because they would count as punctuation between clauses.
  const letters = lettersOf(text.slice(0, MOST_LETTERS).replace(/[「」『』“”"]/g, ''))
  const pairs = [...letters, undefined].map((letter, at) => feature(letters[at - 1], letter))
  const marks = letters.filter((letter) => letter === MARK).length
  const length = [feature(1, Math.min(Math.floor(letters.length / 4), 12)), feature(2, Math.min(marks, 5))]
  return [...new Set([...letters, ...pairs, ...length])]
}

export const gists = new Classifier(GISTS.length, 3, function* (): Generator<TrainingExample> {
  for (const { gist, text } of readExamples()) yield { features: featuresOf(text), answer: GISTS.indexOf(gist) }
})

/** From this probability on, a gist is considered certain. */
export const PLAIN = 0.75

interface Gist {
  name: string
  /** The probability of this gist, from 0 to 1. */
  share: number
}

/** All gists with their probabilities, most likely first. */
export function gistOf(text: string): Gist[] {
  const probabilities = gists.classify(featuresOf(text))
  return GISTS.map((name, at) => ({ name, share: probabilities[at]! })).sort((a, b) => b.share - a.share)
}

const ASKS = /^(?:plans|sums|recall|progress)$/
/** Whether the text is a question that can be answered from the user's records. */
export const isQuestion = (text: string): boolean => ASKS.test(gistOf(text)[0]!.name)
