/** Generates a tune as a WAV file: slow notes that fade. */
import { wavFile } from '../media/wavFile.ts'

const RATE = 8_000
const NOTE_SECONDS = 1.5
const NOTES = [392, 440, 523.25, 587.33, 659.25, 587.33, 523.25, 440]

export function playTune(seconds: number): Uint8Array<ArrayBuffer> {
  const sound = new Uint8Array(Math.round(seconds * RATE)).map((_, at) => {
    const time = at / RATE
    const sinceNote = time % NOTE_SECONDS
    const pitch = NOTES[Math.floor(time / NOTE_SECONDS) % NOTES.length]!
    const loudness = 60 * Math.min(1, sinceNote * 50) * Math.exp(-2.5 * sinceNote)
    return Math.round(128 + loudness * Math.sin(2 * Math.PI * pitch * time))
  })
  return wavFile(sound, { rate: RATE, bits: 8 })
}
