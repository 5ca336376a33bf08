/**
 * What a record is called, out of a sentence with days, reasons and asides: 西装送干洗，礼拜三出庭要穿. Learnt from the titles
 * behind the examples: of each word whether it stays.
 */
import { cluesOf, PLACES, wordsOf } from './clues.ts'
import { AT_ONCE, randomFrom, readExamples, shuffle } from './examples.ts'
import { learning } from './learning.ts'

/** Which letters of a text make up its title, in as few pieces as can be. */
function lettersOf(text: string, title: string): boolean[] | undefined {
  const [letters, wanted] = [Array.from(text), Array.from(title)]
  // How many pieces it takes until here, where this letter is left out or taken.
  const best = Array.from({ length: letters.length + 1 }, () => wanted.concat('').map(() => [Infinity, Infinity]))
  best[0]![0] = [0, Infinity]
  for (let at = 1; at <= letters.length; at++)
    for (let taken = 0; taken <= wanted.length; taken++) {
      best[at]![taken]![0] = Math.min(...best[at - 1]![taken]!)
      const [left = Infinity, right = Infinity] = best[at - 1]![taken - 1] ?? []
      if (letters[at - 1] === wanted[taken - 1]) best[at]![taken]![1] = Math.min(left + 1, right)
    }
  if (Math.min(...best.at(-1)!.at(-1)!) === Infinity) return undefined
  const stays = letters.map(() => false)
  let taken = wanted.length
  let isTaken = best[letters.length]![taken]![1]! <= best[letters.length]![taken]![0]!
  for (let at = letters.length; at > 0; at--) {
    stays[at - 1] = isTaken
    if (isTaken) taken--
    const [left = Infinity, right = Infinity] = best[at - 1]![taken]!
    isTaken = isTaken ? right <= left + 1 : right < left
  }
  return stays
}

interface Learnt {
  weights: Float32Array
  /** From one word to the next: left out after left out, left out after staying, and so on. */
  steps: Float32Array
}

/** The likeliest choice for all words together. */
export function choose({ weights, steps }: Learnt, clues: readonly Int32Array[]): boolean[] {
  const speaksFor = clues.map((each) => {
    let sum = 0
    for (const clue of each) sum += weights[clue]!
    return sum
  })
  const [outOut = 0, stayOut = 0, outStay = 0, stayStay = 0] = steps
  let [out, stay] = [0, speaksFor[0] ?? 0]
  const before = speaksFor.map((speaks, at) => {
    if (!at) return [false, false]
    const from = [stay + stayOut > out + outOut, stay + stayStay >= out + outStay]
    ;[out, stay] = [Math.max(out + outOut, stay + stayOut), Math.max(out + outStay, stay + stayStay) + speaks]
    return from
  })
  const chosen = before.map(() => false)
  let isIn = stay > out
  for (let at = before.length - 1; at >= 0; at--) {
    chosen[at] = isIn
    isIn = before[at]![isIn ? 1 : 0]!
  }
  return chosen
}

const ROUNDS = 10

const stepAt = (stays: readonly boolean[], at: number) => 2 * Number(stays[at]) + Number(stays[at - 1])

/** An averaged perceptron over whole sentences. */
function* learn(): Generator<void, Learnt> {
  const examples: { clues: Int32Array[]; stays: boolean[] }[] = []
  for (const { gist, text, title } of readExamples()) {
    const letters = title === undefined ? undefined : lettersOf(text, title)
    if (!letters) continue
    const words = wordsOf(text)
    let at = 0
    const stays = words.map((word) => {
      const { length } = Array.from(word)
      const taken = letters.slice(at, (at += length)).filter(Boolean).length
      return taken > 0 && taken * 2 >= length
    })
    if (examples.push({ clues: cluesOf(gist, words), stays }) % AT_ONCE === 0) yield
  }
  const [weights, sums] = [new Float32Array(PLACES), new Float32Array(PLACES)]
  const [steps, stepSums] = [new Float32Array(4), new Float32Array(4)]
  const random = randomFrom(7)
  let seen = 1
  for (let round = 0; round < ROUNDS; round++) {
    shuffle(examples, random)
    for (const [index, { clues, stays }] of examples.entries()) {
      if (index % AT_ONCE === 0) yield
      const chosen = choose({ weights, steps }, clues)
      seen++
      for (const [at, isIn] of stays.entries()) {
        const change = Number(isIn) - Number(chosen[at])
        for (const clue of change ? clues[at]! : []) {
          weights[clue]! += change
          sums[clue]! += change * seen
        }
        if (!at) continue
        const [right, made] = [stepAt(stays, at), stepAt(chosen, at)]
        steps[right]!++
        stepSums[right]! += seen
        steps[made]!--
        stepSums[made]! -= seen
      }
    }
  }
  const mean = (last: Float32Array, sum: Float32Array) => last.map((weight, at) => weight - sum[at]! / seen)
  return { weights: mean(weights, sums), steps: mean(steps, stepSums) }
}

export const titles = learning('titles', learn)
