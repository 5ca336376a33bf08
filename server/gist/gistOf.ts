/** What a sentence is about, learnt from examples: to teach 小汐 another way of saying something, add a line there. */
import { AT_ONCE, randomFrom, readExamples, shuffle } from './examples.ts'
import { learning } from './learning.ts'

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

const ROUNDS = 5
const STEP = 0.5
/** What is as good as known teaches nothing more. */
const KNOWN = 0.98
const LEAST = 0.001

/** How much each gist speaks for these pieces, all of them together 1. */
function rate({ gists, weights }: Pick<Learnt, 'gists' | 'weights'>, pieces: Int32Array): Float64Array {
  const { length } = gists
  const shares = new Float64Array(length)
  for (const piece of pieces)
    for (let gist = 0, at = piece * length; gist < length; gist++, at++) shares[gist]! += weights[at]!
  const most = Math.max(...shares)
  const scale = Math.sqrt(pieces.length || 1)
  let sum = 0
  for (let gist = 0; gist < length; gist++) sum += shares[gist] = Math.exp((shares[gist]! - most) / scale)
  for (let gist = 0; gist < length; gist++) shares[gist]! /= sum
  return shares
}

/** A softmax regression; the examples come in the same order each time. */
function* learn(): Generator<void, Learnt> {
  const all: { gist: string; pieces: string[] }[] = []
  for (const { gist, text } of readExamples()) {
    if (all.push({ gist, pieces: piecesOf(text) }) % AT_ONCE === 0) yield
  }
  const counts = new Map<string, number>()
  for (const { pieces } of all) for (const piece of pieces) counts.set(piece, (counts.get(piece) ?? 0) + 1)
  // What only one of them says tells nothing of others.
  const places = new Map([...counts].filter(([, count]) => count > 1).map(([piece], place) => [piece, place]))
  const gists = [...new Set(all.map(({ gist }) => gist))]
  const examples = all.map(({ gist, pieces }) => ({ gist: gists.indexOf(gist), pieces: placesOf(places, pieces) }))
  const weights = new Float32Array(places.size * gists.length)
  const steps = new Float32Array(weights.length).fill(0.01)
  const random = randomFrom(7)
  for (let round = 0; round < ROUNDS; round++) {
    shuffle(examples, random)
    for (const [at, { gist, pieces }] of examples.entries()) {
      if (at % AT_ONCE === 0) yield
      const shares = rate({ gists, weights }, pieces)
      if (shares[gist]! > KNOWN) continue
      const scale = Math.sqrt(pieces.length)
      shares[gist]! -= 1
      for (let each = 0; each < gists.length; each++) {
        const miss = shares[each]! / scale
        if (Math.abs(miss) < LEAST) continue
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

const placesOf = (places: ReadonlyMap<string, number>, pieces: readonly string[]) =>
  Int32Array.from(pieces.flatMap((piece) => places.get(piece) ?? []))

export const gists = learning('gists', learn)

export interface Gist {
  name: string
  /** How sure it is, from 0 to 1. */
  share: number
}

/** The likeliest first. */
export function gistOf(text: string): Gist[] {
  const learnt = gists.now()
  const shares = rate(learnt, placesOf(learnt.places, piecesOf(text)))
  return learnt.gists.map((name, at) => ({ name, share: shares[at]! })).sort((a, b) => b.share - a.share)
}

const CLAUSES = /[，,。！!；;?？\n]+|(?<=[\p{Script=Han}\d])\s+(?=\p{Script=Han})/u

/** Of a long story the clauses that speak of it, the first as the strongest. */
export function clauseAbout(text: string, name: string): string {
  const clauses = text.split(CLAUSES).filter((clause) => clause.trim().length > 1)
  const rated = clauses.slice(0, 20).map((clause) => gistOf(clause).find((each) => each.name === name)?.share ?? 0)
  return clauses[rated.indexOf(Math.max(...rated))] ?? text
}
