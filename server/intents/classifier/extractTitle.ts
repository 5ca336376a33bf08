/**
 * Finds the title of the record that a sentence asks for. A classifier decides for each character whether it belongs to
 * the title. It is trained with the titles in `intents/examples`.
 */
import { rewriteNumericDates } from '../parsing/parseDates.ts'
import { Classifier, type TrainingExample } from './Classifier.ts'
import { characterCodes, hashOf, PUNCTUATION } from './textFeatures.ts'
import { trainingExamples } from './trainingExamples.ts'

/** How many characters before and after the present one are considered. */
const NEAR = 3

/**
 * The number that stands for an intent in the features. It depends only on the name of the intent. If the intents were
 * numbered one after the other, each new file in `intents/examples` could change the titles found for other intents.
 */
const codeOf = (intent: string): number => hashOf(...characterCodes(intent))

/**
 * The features of a character: its neighbours, whether the character before it belongs to the title (`before`), and
 * whether there are clauses before and after it.
 */
function featuresAt(letters: readonly number[], at: number, intent: number, before: number): number[] {
  const [last, letter, next] = [letters[at - 1], letters[at], letters[at + 1]]
  const mark = letters.indexOf(PUNCTUATION)
  const [isLater, isEarlier] = [mark >= 0 && mark < at, letters.includes(PUNCTUATION, at)]
  const features = [
    hashOf(intent, before),
    hashOf(intent, before, Number(isLater), Number(isEarlier)),
    hashOf(-1, last, letter, before),
    hashOf(0, letter, before),
    hashOf(1, letter, next, before),
  ]
  for (let away = -NEAR; away <= NEAR; away++) {
    const [one, other] = [letters[at + away], letters[at + away + 1]]
    features.push(hashOf(intent, away, one), hashOf(intent, away, one, other))
  }
  return features
}

/**
 * Returns 1 for each character that belongs to the title, and 0 for the others. The title may consist of several parts
 * of the text, so the longest matching parts are searched one after the other.
 */
function markTitle(text: string, title: string): number[] {
  const stays = Array.from(text, () => 0)
  for (let at = 0, from = 0; at < title.length;) {
    let { length } = title
    while (!text.includes(title.slice(at, length), from)) length--
    if (length === at) break
    from = text.indexOf(title.slice(at, length), from)
    stays.fill(1, from, (from += length - at))
    at = length
  }
  return stays
}

export const titleClassifier = new Classifier(2, 0.25, function* (): Generator<TrainingExample> {
  for (const { intent, text, title } of trainingExamples()) {
    if (title === undefined) continue
    const [letters, stays, code] = [characterCodes(text), markTitle(text, title), codeOf(intent)]
    for (const [at, answer] of stays.entries())
      yield { features: featuresAt(letters, at, code, stays[at - 1] ?? 0), answer }
  }
})

/**
 * For each character two pairs of probabilities: that it is dropped, and that it is kept. The first pair is for the
 * case that the character before it was dropped, the second for the case that it was kept.
 */
type Rates = readonly (readonly (readonly number[])[])[]

/** How many of the most likely titles the beam search follows from character to character. */
const BEAM_WIDTH = 8

/** Returns the most likely title. It is only empty if the probability that the text has no title is above 50%. */
function mostLikelyTitle(rates: Rates): number[] {
  let ways = [{ stays: [] as number[], likely: 1 }]
  for (const after of rates)
    ways = ways
      .flatMap(({ stays, likely }) =>
        after[stays.at(-1) ?? 0]!.map((rate, answer) => ({ stays: [...stays, answer], likely: likely * rate })),
      )
      .sort((one, other) => other.likely - one.likely)
      .slice(0, BEAM_WIDTH)
  return ways.find(({ stays, likely }) => stays.includes(1) || likely > 0.5)?.stays ?? []
}

const IS_MARK = /[，,。！!；;?？、\s]/

/** Adds missing items of a list such as 买牛奶、两斤排骨、抽纸 to the title, so that nothing is forgotten. */
function completeLists(text: string, stays: number[]): void {
  const all = Array.from(text)
  for (const [at, letter] of all.entries()) {
    if (letter !== '、' || !stays[at - 1]) continue
    const end = all.findIndex((each, later) => later > at && IS_MARK.test(each))
    const item = [at + 1, end < 0 ? all.length : end] as const
    // The last item may be followed by other words, such as 就行 in 买牛奶、抽纸就行. If the classifier has already kept
    // 抽纸, nothing is added.
    if (all[end] === '、' || !stays.slice(...item).includes(1)) stays.fill(1, ...item)
  }
}

const SEVERAL_MARKS = /([，,。！!；;?？、\s])[，,。！!；;?？、\s]+/g
const EDGES = /^[，,。！!；;?？、\s:：~～]+|[，,。！!；;?？、\s:：~～]+$/g

/** Returns an empty title if the sentence has none: 五点叫我. A date such as 2026-03-08 is never part of it. */
export function extractTitle(said: string, intent: string): string {
  const text = rewriteNumericDates(said)
  const [letters, code] = [characterCodes(text), codeOf(intent)]
  const rates = letters.map((_, at) =>
    [0, 1].map((before) => titleClassifier.classify(featuresAt(letters, at, code, before))),
  )
  const stays = mostLikelyTitle(rates)
  completeLists(text, stays)
  return Array.from(text)
    .filter((letter, at) => stays[at] || IS_MARK.test(letter))
    .join('')
    .replace(SEVERAL_MARKS, '$1')
    .replace(EDGES, '')
}
