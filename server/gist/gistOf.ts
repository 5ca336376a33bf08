/** What a sentence is about, its intent, learnt from examples: to teach 小汐 another way of saying something, add a line there. */
import { clue, lettersOf, MARK } from './clues.ts'
import { GISTS, readExamples } from './examples.ts'
import { Learner, type Lesson } from './Learner.ts'

/** Of a longer text the beginning tells enough, and others wait while it is read. */
const MOST_LETTERS = 1000

/** Its letters, each two that stand together, and how long it is: stories are longer than wishes. */
function cluesOf(text: string): number[] {
  // Quotes around a name end no clause.
  const letters = lettersOf(text.slice(0, MOST_LETTERS).replace(/[「」『』“”"]/g, ''))
  const pairs = [...letters, undefined].map((letter, at) => clue(letters[at - 1], letter))
  const marks = letters.filter((letter) => letter === MARK).length
  const length = [clue(1, Math.min(Math.floor(letters.length / 4), 12)), clue(2, Math.min(marks, 5))]
  return [...new Set([...letters, ...pairs, ...length])]
}

export const gists = new Learner(GISTS.length, 3, function* (): Generator<Lesson> {
  for (const { gist, text } of readExamples()) yield { clues: cluesOf(text), answer: GISTS.indexOf(gist) }
})

/** From this share on a sentence is plainly about it. */
export const PLAIN = 0.75

interface Gist {
  name: string
  /** How sure it is, from 0 to 1. */
  share: number
}

/** The likeliest first. */
export function gistOf(text: string): Gist[] {
  const shares = gists.rate(cluesOf(text))
  return GISTS.map((name, at) => ({ name, share: shares[at]! })).sort((a, b) => b.share - a.share)
}

const ASKS = /^(?:plans|sums|recall|progress)$/
/** Whether something is asked that the records can answer. */
export const isQuestion = (text: string): boolean => ASKS.test(gistOf(text)[0]!.name)
