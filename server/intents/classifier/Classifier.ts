/** The features of a training example, and the index of its right answer. */
export interface TrainingExample {
  features: readonly number[]
  answer: number
}

/** The number of weights, which take 16 MB. If two features share the same weights, it does little harm. */
const WEIGHTS = 2 ** 22
const ROUNDS = 3
/** An example whose right answer already has this probability is skipped. */
const KNOWN = 0.95
/** How many examples are learnt without a break. They take a millisecond or two; then the server can do other work. */
const AT_ONCE = 100

/**
 * A softmax regression over hashed features. The learning rate of a feature becomes smaller the more it has been
 * trained.
 */
export class Classifier {
  readonly #answers: number
  readonly #places: number
  readonly #training: Generator<void, void>
  #weights = new Float32Array()

  /** `step` is the initial learning rate. `examples` is called once for each training round. */
  constructor(answers: number, step: number, examples: () => Iterable<TrainingExample>) {
    this.#answers = answers
    this.#places = Math.floor(WEIGHTS / answers)
    this.#training = this.#train(step, examples)
  }

  /** Trains in the background, without blocking the server. */
  trainInBackground(): void {
    if (!this.#training.next().done) setImmediate(() => this.trainInBackground())
  }

  /** The probability of each answer. If the training isn't finished yet, it is finished first. */
  classify(features: readonly number[]): number[] {
    while (!this.#training.next().done);
    return this.#classify(features)
  }

  #classify(features: readonly number[]): number[] {
    const [weights, places] = [this.#weights, this.#places]
    const probabilities = Array<number>(this.#answers).fill(0)
    const { length } = probabilities
    for (const feature of features) {
      const from = (feature % places) * length
      for (let answer = 0; answer < length; answer++) probabilities[answer]! += weights[from + answer]!
    }
    const scale = Math.sqrt(features.length)
    let sum = 0
    for (let answer = 0; answer < length; answer++)
      sum += probabilities[answer] = Math.exp(probabilities[answer]! / scale)
    for (let answer = 0; answer < length; answer++) probabilities[answer]! /= sum
    return probabilities
  }

  *#train(step: number, examples: () => Iterable<TrainingExample>): Generator<void, void> {
    this.#weights = new Float32Array(WEIGHTS)
    const known = new Float32Array(this.#places).fill(0.01)
    let count = 0
    for (let round = 0; round < ROUNDS; round++)
      for (const example of examples()) {
        if (++count % AT_ONCE === 0) yield
        this.#trainWith(example, step, known)
      }
  }

  #trainWith({ features, answer }: TrainingExample, step: number, known: Float32Array): void {
    const [weights, places] = [this.#weights, this.#places]
    const errors = this.#classify(features)
    if (errors[answer]! > KNOWN) return
    errors[answer]!--
    const { length } = errors
    let squaredError = 0
    for (let each = 0; each < length; each++) squaredError += errors[each]! ** 2 / features.length
    for (const feature of features) {
      const place = feature % places
      const change = step / Math.sqrt((known[place]! += squaredError) * features.length)
      for (let each = 0; each < length; each++) weights[place * length + each]! -= change * errors[each]!
    }
  }
}
