/**
 * What a sentence is about, learnt from examples: each file in `examples` holds sentences that people say for one gist.
 * To teach 小汐 another way of saying something, add a line there.
 */
import { readdirSync, readFileSync } from 'node:fs'

const FOLDER = new URL('./examples/', import.meta.url)

const NUMBERS = /[零一二两三四五六七八九十百千万半]+/g

/** Pieces of one and two letters, and around a number of up to four. */
function piecesOf(text: string): string[] {
  const plain = text
    .toLowerCase()
    .replace(/\d+(?:[.:：]\d+)?/g, '0')
    .replace(/[,，、；;\s]+/g, '，')
    .replace(/[。!！~～]+/g, '。')
    .replace(/[?？]+/g, '？')
  const pieces = new Set<string>()
  const cut = (words: string, longest: number, isWanted: (piece: string) => boolean) => {
    const letters = Array.from(`^${words}$`)
    for (let length = 1; length <= longest; length++)
      for (let at = 0; at + length <= letters.length; at++) {
        const piece = letters.slice(at, at + length).join('')
        if (isWanted(piece)) pieces.add(piece)
      }
  }
  cut(plain, 2, () => true)
  // 三点半 and 8点20 are alike.
  cut(plain.replace(NUMBERS, '0').replace(/0+/g, '0'), 4, (piece) => piece.length > 1 && piece.includes('0'))
  return [...pieces]
}

interface Learnt {
  gists: string[]
  places: Map<string, number>
  /** Of each piece one for each gist. */
  weights: Float32Array
}

const ROUNDS = 10
const STEP = 0.5

/** How much each gist speaks for these pieces, all of them together 1. */
function rate({ gists, weights }: Pick<Learnt, 'gists' | 'weights'>, pieces: readonly number[]): Float64Array {
  const shares = new Float64Array(gists.length)
  for (const piece of pieces)
    for (let gist = 0; gist < gists.length; gist++) shares[gist]! += weights[piece * gists.length + gist]!
  const most = Math.max(...shares)
  const scale = Math.sqrt(pieces.length || 1)
  let sum = 0
  for (let gist = 0; gist < gists.length; gist++) sum += shares[gist] = Math.exp((shares[gist]! - most) / scale)
  return shares.map((share) => share / sum)
}

/** A softmax regression; the examples come in the same order each time. */
function learn(): Learnt {
  const gists = readdirSync(FOLDER).map((name) => name.replace('.txt', ''))
  const places = new Map<string, number>()
  const placeOf = (piece: string) => places.get(piece) ?? (places.set(piece, places.size), places.size - 1)
  const examples = gists.flatMap((name, gist) =>
    readFileSync(new URL(`${name}.txt`, FOLDER), 'utf8')
      .split('\n')
      .filter(Boolean)
      .map((text) => ({ gist, pieces: piecesOf(text).map(placeOf) })),
  )
  const weights = new Float32Array(places.size * gists.length)
  const steps = new Float32Array(weights.length).fill(0.01)
  let seed = 7
  const random = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647
  for (let round = 0; round < ROUNDS; round++) {
    for (let at = examples.length - 1; at > 0; at--) {
      const other = Math.floor(random() * (at + 1))
      ;[examples[at], examples[other]] = [examples[other]!, examples[at]!]
    }
    for (const { gist, pieces } of examples) {
      const shares = rate({ gists, weights }, pieces)
      for (let each = 0; each < gists.length; each++) {
        const miss = (shares[each]! - (each === gist ? 1 : 0)) / Math.sqrt(pieces.length)
        if (Math.abs(miss) < 0.0001) continue
        for (const piece of pieces) {
          const place = piece * gists.length + each
          steps[place]! += miss * miss
          weights[place]! -= (STEP * miss) / Math.sqrt(steps[place]!)
        }
      }
    }
  }
  return { gists, places, weights }
}

let learnt: Learnt | undefined

export interface Gist {
  name: string
  /** How sure it is, from 0 to 1. */
  share: number
}

/** The likeliest first. */
export function gistOf(text: string): Gist[] {
  learnt ??= learn()
  const { gists, places } = learnt
  const shares = rate(
    learnt,
    piecesOf(text).flatMap((piece) => places.get(piece) ?? []),
  )
  return gists.map((name, at) => ({ name, share: shares[at]! })).sort((a, b) => b.share - a.share)
}

const CLAUSES = /[，,。！!；;?？\n]+|(?<=[\p{Script=Han}\d])\s+(?=\p{Script=Han})/u

/** Of a long story the clauses that speak of it, the first as the strongest. */
export function clauseAbout(text: string, name: string): string {
  const clauses = text.split(CLAUSES).filter((clause) => clause.trim().length > 1)
  const rated = clauses.slice(0, 20).map((clause) => gistOf(clause).find((each) => each.name === name)?.share ?? 0)
  return clauses[rated.indexOf(Math.max(...rated))] ?? text
}
