/** Tells which answer is right where these clues are seen. */
export interface Lesson {
  clues: readonly number[]
  answer: number
}

/** 16 MB. Clues that have to share a place do little harm. */
const WEIGHTS = 2 ** 22
const ROUNDS = 3
/** What is as good as known teaches nothing more. */
const KNOWN = 0.95
/** So many lessons take a millisecond or two, after which others may have their turn. */
const AT_ONCE = 100

/** Learns from lessons how likely each answer is: a softmax regression, whose steps shrink with what is known of a clue. */
export class Learner {
  readonly #answers: number
  readonly #places: number
  readonly #learning: Generator<void, void>
  #weights = new Float32Array()

  /** `step` says how much is made of one lesson. `lessons` are gone through several times. */
  constructor(answers: number, step: number, lessons: () => Iterable<Lesson>) {
    this.#answers = answers
    this.#places = Math.floor(WEIGHTS / answers)
    this.#learning = this.#learn(step, lessons)
  }

  /** Learns bit by bit beside all other work. */
  soon(): void {
    if (!this.#learning.next().done) setImmediate(() => this.soon())
  }

  /** The share of each answer, all of them together 1. What isn't learnt yet is learnt now. */
  rate(clues: readonly number[]): number[] {
    while (!this.#learning.next().done);
    return this.#rate(clues)
  }

  #rate(clues: readonly number[]): number[] {
    const [weights, places] = [this.#weights, this.#places]
    const shares = Array<number>(this.#answers).fill(0)
    const { length } = shares
    for (const clue of clues) {
      const from = (clue % places) * length
      for (let answer = 0; answer < length; answer++) shares[answer]! += weights[from + answer]!
    }
    const scale = Math.sqrt(clues.length)
    let sum = 0
    for (let answer = 0; answer < length; answer++) sum += shares[answer] = Math.exp(shares[answer]! / scale)
    for (let answer = 0; answer < length; answer++) shares[answer]! /= sum
    return shares
  }

  *#learn(step: number, lessons: () => Iterable<Lesson>): Generator<void, void> {
    this.#weights = new Float32Array(WEIGHTS)
    const known = new Float32Array(this.#places).fill(0.01)
    let count = 0
    for (let round = 0; round < ROUNDS; round++)
      for (const lesson of lessons()) {
        if (++count % AT_ONCE === 0) yield
        this.#take(lesson, step, known)
      }
  }

  #take({ clues, answer }: Lesson, step: number, known: Float32Array): void {
    const [weights, places] = [this.#weights, this.#places]
    const misses = this.#rate(clues)
    if (misses[answer]! > KNOWN) return
    misses[answer]!--
    const { length } = misses
    let much = 0
    for (let each = 0; each < length; each++) much += misses[each]! ** 2 / clues.length
    for (const clue of clues) {
      const place = clue % places
      const change = step / Math.sqrt((known[place]! += much) * clues.length)
      for (let each = 0; each < length; each++) weights[place * length + each]! -= change * misses[each]!
    }
  }
}
