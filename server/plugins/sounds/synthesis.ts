/**
 * Generates sounds from filtered noise and gliding tones. They can be repeated without a break: if a tone is cut off at
 * the end of a sound, the sound begins with the rest of this tone.
 */
import { wavFile } from '../../media/wavFile.ts'

export const RATE = 24_000
export const SECONDS = 12
const LENGTH = RATE * SECONDS
const TURN = 2 * Math.PI

export type Random = () => number

/** A random generator. The same seed gives the same sound again. */
export function randomOf(seed: string): Random {
  let state = 0
  for (const letter of seed) state = Math.imul(state ^ letter.charCodeAt(0), 0x9e3779b1)
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** How loud a sound is at a moment, from 0 to 1; `at` runs from 0 to 1 over the loop. */
export type Swell = (at: number) => number

/** The loudness rises and falls this many times, each time a little differently. */
export const swell =
  (times: number, depth: number): Swell =>
  (at) =>
    1 - depth * (0.5 - 0.35 * Math.sin(TURN * times * at) - 0.15 * Math.sin(TURN * (times * 2 + 1) * at + 1))

/** The loudness rises quickly and falls slowly, as with waves. */
export const surf =
  (times: number): Swell =>
  (at) => {
    const phase = (at * times) % 1
    return 0.12 + 0.88 * (phase < 0.35 ? (phase / 0.35) ** 2 : ((1 - phase) / 0.65) ** 1.5)
  }

export interface Noise {
  /** The lowest and the highest frequency, in Hz. */
  low: number
  high: number
  swell?: Swell
  /** By how many octaves both frequencies move up and down, like wind around a house. */
  sweep?: number
}

/** Noise between two frequencies. */
export function filteredNoise({ low, high, swell: loudness, sweep = 0 }: Noise, random: Random): Float32Array {
  const white = Float32Array.from({ length: LENGTH }, () => random() * 2 - 1)
  const sound = new Float32Array(LENGTH)
  let [a, b, c, d] = [0, 0, 0, 0]
  // The noise is filtered twice, and only the second result is kept. In the first one, the filters still start from
  // silence, so the user would hear a break whenever the sound is repeated.
  for (let step = -LENGTH; step < LENGTH; step++) {
    const index = step < 0 ? step + LENGTH : step
    const at = index / LENGTH
    const shift = sweep && 2 ** (sweep * (0.7 * Math.sin(TURN * 2 * at) + 0.3 * Math.sin(TURN * 5 * at + 2)))
    const top = Math.min(1, (TURN * high * (shift || 1)) / RATE)
    const bottom = Math.min(1, (TURN * low * (shift || 1)) / RATE)
    a += top * (white[index]! - a)
    b += top * (a - b)
    c += bottom * (b - c)
    d += bottom * (b - c - d)
    sound[index] = (b - c - d) * (loudness?.(at) ?? 1)
  }
  return sound
}

export interface ShortSound {
  /** The pitch in Hz, at the beginning and at the end. */
  from: number
  to: number
  seconds: number
  /** Overtones, as multiples of the pitch. Those of bells aren't whole numbers. */
  partials?: readonly number[]
  /** The share of noise in the sound. */
  hiss?: number
  /** The share of the sound's duration in which it gets louder. */
  attack?: number
  /** How many times a second the sound is interrupted, as with crickets and frogs. */
  flutter?: number
  /** Keeps the loudness constant, for a tone that fills the whole loop. */
  isLevel?: true
  /** How many of these sounds follow each other, and the seconds between them. */
  phrase?: number
  gap?: number
}

/** Repeats a short sound in the loop, at regular intervals or at random moments. */
export function repeatShortSound(
  shortSound: ShortSound,
  times: number,
  isSteady: boolean,
  random: Random,
): Float32Array {
  const sound = new Float32Array(LENGTH)
  const { phrase = 1, gap = shortSound.seconds * 1.2 } = shortSound
  for (let count = 0; count < times; count++) {
    const start = ((isSteady ? count : random() * times) / times) * SECONDS
    const pitch = isSteady ? 1 : 0.85 + 0.3 * random()
    const loudness = isSteady ? 1 : 0.4 + 0.6 * random()
    for (let part = 0; part < phrase; part++) add(sound, shortSound, start + part * gap, { pitch, loudness }, random)
  }
  return sound
}

function add(
  sound: Float32Array,
  { from, to, seconds, partials = [1], hiss = 0, attack = 0.05, flutter = 0, isLevel }: ShortSound,
  start: number,
  { pitch, loudness }: { pitch: number; loudness: number },
  random: Random,
): void {
  const length = Math.round(seconds * RATE)
  const first = Math.round(start * RATE)
  let phase = 0
  let noise = 0
  for (let step = 0; step < length; step++) {
    const at = step / length
    const frequency = (from + (to - from) * at) * pitch
    phase += (TURN * frequency) / RATE
    noise += Math.min(1, (TURN * frequency) / RATE) * (random() * 2 - 1 - noise)
    let tone = 0
    for (let index = 0; index < partials.length; index++) tone += Math.sin(phase * partials[index]!) / (index + 1)
    const envelope = isLevel ? 1 : at < attack ? at / attack : (1 - (at - attack) / (1 - attack)) ** 2
    const chop = flutter ? Math.max(0, Math.sin(TURN * flutter * (step / RATE))) : 1
    sound[(first + step) % LENGTH]! += loudness * envelope * chop * (tone * (1 - hiss) + noise * 2 * hiss)
  }
}

/**
 * Mixes layers by their shares. All mixes are equally loud, except for those whose peaks would distort the sound: they
 * are quieter.
 */
export function mix(layers: readonly (readonly [Float32Array, number])[]): Float32Array {
  const sound = new Float32Array(LENGTH)
  for (const [layer, share] of layers) {
    const level = share / (Math.sqrt(layer.reduce((sum, value) => sum + value * value, 0) / LENGTH) || 1)
    for (let index = 0; index < LENGTH; index++) sound[index]! += layer[index]! * level
  }
  const loudness = Math.sqrt(sound.reduce((sum, value) => sum + value * value, 0) / LENGTH) || 1
  const peak = sound.reduce((most, value) => Math.max(most, Math.abs(value)), 0) || 1
  const level = Math.min(0.14 / loudness, 1.2 / peak)
  // Rounds off the few peaks that would distort the sound.
  return sound.map((value) => Math.tanh(value * level))
}

export const toWav = (sound: Float32Array) =>
  wavFile(new Uint8Array(Int16Array.from(sound, (value) => Math.round(value * 32_000)).buffer), {
    rate: RATE,
    bits: 16,
  })
