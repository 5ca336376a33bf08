/**
 * Recognises the intent of a message, such as a new todo, by a classifier that is trained with the sentences in
 * `intents/examples`. To teach 小汐 another way of saying something, add a line there.
 */
import { rewriteNumericDates } from '../parsing/parseDates.ts'
import { Classifier, type TrainingExample } from './Classifier.ts'
import { characterCodes, hashOf, PUNCTUATION } from './textFeatures.ts'
import { INTENTS, trainingExamples } from './trainingExamples.ts'

/** Only the beginning of a long text is read: it is enough, and reading more would block the server. */
const MAX_CHARACTERS = 1000

/**
 * The features of a text: its characters, each pair of neighbouring characters, and its length, because a message in
 * which the user only tells something is longer than a request.
 */
function featuresOf(text: string): number[] {
  // Dates such as 2026-03-08 are rewritten, because their numbers would count as amounts of money. Quotation marks and the
  // spaces around an amount (午饭 26 块) are removed, because they would count as punctuation between clauses. Before other
  // numbers the space stays: 早会9点 would look like the change of an existing plan, but 早会 9点 is a new one.
  const words = rewriteNumericDates(text.slice(0, MAX_CHARACTERS)).replace(
    /[「」『』“”"]|(?<=\p{Script=Han})\s+(?=\d[\d.]*\s*(?:$|[，,。元块]))|(?<=\d)\s+(?=[元块])/gu,
    '',
  )
  const letters = characterCodes(words)
  const pairs = [...letters, undefined].map((letter, at) => hashOf(letters[at - 1], letter))
  const marks = letters.filter((letter) => letter === PUNCTUATION).length
  const length = [hashOf(1, Math.min(Math.floor(letters.length / 4), 12)), hashOf(2, Math.min(marks, 5))]
  return [...new Set([...letters, ...pairs, ...length])]
}

export const intentClassifier = new Classifier(INTENTS.length, 3, function* (): Generator<TrainingExample> {
  for (const { intent, text } of trainingExamples())
    yield { features: featuresOf(text), answer: INTENTS.indexOf(intent) }
})

/** From this probability on, an intent is considered certain. */
export const CERTAIN = 0.75

interface Intent {
  name: string
  /** The probability of this intent, from 0 to 1. */
  probability: number
}

/** All intents with their probabilities, most likely first. */
export function classifyIntent(text: string): Intent[] {
  const probabilities = intentClassifier.classify(featuresOf(text))
  return INTENTS.map((name, at) => ({ name, probability: probabilities[at]! })).sort(
    (a, b) => b.probability - a.probability,
  )
}

const QUESTIONS = /^(?:planQuestion|spendingQuestion|progressQuestion|search)$/
/** Whether the text is a question that can be answered from the user's records. */
export const isQuestion = (text: string): boolean => QUESTIONS.test(classifyIntent(text)[0]!.name)
