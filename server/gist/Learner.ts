/** A training example: its features ("clues") and the index of the right class ("answer"). */
export interface Lesson {
  clues: readonly number[]
  answer: number
}

/** The number of weights, which take 16 MB. If two clues share a place in this table, it does little harm. */
const WEIGHTS = 2 ** 22
const ROUNDS = 3
/** An example whose right answer already has this probability is skipped. */
const KNOWN = 0.95
/** How many examples are learnt without a break. They take a millisecond or two; then the server can do other work. */
const AT_ONCE = 100

/**
 * A softmax regression over hashed features. The learning rate of a clue becomes smaller the more it has been trained.
 */
export class Learner {
  readonly #answers: number
  readonly #places: number
  readonly #learning: Generator<void, void>
  #weights = new Float32Array()

  /** `step` is the initial learning rate. `lessons` is called once for each training round. */
  constructor(answers: number, step: number, lessons: () => Iterable<Lesson>) {
    this.#answers = answers
    this.#places = Math.floor(WEIGHTS / answers)
    this.#learning = this.#learn(step, lessons)
  }

  /** Trains in the background, without blocking the server. */
  soon(): void {
    if (!this.#learning.next().done) setImmediate(() => this.soon())
  }

  /** The probability of each answer. If the training isn't finished yet, it is finished first. */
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
