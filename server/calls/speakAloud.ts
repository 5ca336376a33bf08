/** The voice of a call: one soft tone a syllable, sent no faster than it is heard. */
import { setImmediate, setTimeout } from 'node:timers/promises'

interface Speech {
  /** 1 is natural, 0 is at once. */
  pace: number
  signal: AbortSignal
  onWords: (piece: string) => void
  /** 100 ms of sound: 24,000 samples a second, 16 bits each. */
  onSound: (frame: Uint8Array<ArrayBuffer>) => void
}

const RATE = 24_000
const FRAME_MS = 100
const SYLLABLE_MS = 200
/** So much is heard at most after the user has begun to talk over it. */
const AHEAD_MS = 300
/** The app plays a little later than it receives. */
const LAST_TONE_MS = 200

const PITCHES = [220, 247, 277, 330, 370]
const LOUDNESS = 0.2 * 32_767

/** Ends when the last tone was heard, or fails when it is cut off. */
export async function speakAloud(text: string, { pace, signal, onWords, onSound }: Speech): Promise<void> {
  const startedAt = performance.now()
  const until = async (soundMs: number) => {
    const wait = soundMs * pace - (performance.now() - startedAt)
    if (wait > 0) await setTimeout(wait, undefined, { signal })
    else await setImmediate(undefined, { signal })
  }
  let soundMs = 0
  for (const letter of text) {
    const syllable = toneOf(letter)
    for (let at = 0; at < syllable.length; at += (RATE * FRAME_MS) / 1000) {
      await until(soundMs - AHEAD_MS)
      if (at === 0) onWords(letter)
      onSound(new Uint8Array(syllable.slice(at, at + (RATE * FRAME_MS) / 1000).buffer))
      soundMs += FRAME_MS
    }
  }
  await until(soundMs + LAST_TONE_MS)
}

/** Punctuation is a pause. */
function toneOf(letter: string): Int16Array<ArrayBuffer> {
  const samples = new Int16Array((RATE * SYLLABLE_MS) / 1000)
  if (!/[\p{L}\p{N}]/u.test(letter)) return samples
  const turn = (2 * Math.PI * PITCHES[letter.codePointAt(0)! % PITCHES.length]!) / RATE
  return samples.map((_, at) => LOUDNESS * Math.sin(turn * at) * Math.sin((Math.PI * at) / samples.length))
}
