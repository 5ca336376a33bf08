/** Music that can be heard: slow single notes that fade, as a WAV file. */

const RATE = 8_000
const NOTE_SECONDS = 1.5
const NOTES = [392, 440, 523.25, 587.33, 659.25, 587.33, 523.25, 440]

/**
 * Eight-bit mono needs one byte a sample, so `length` counts both samples and bytes: 24 seconds
 * give 192,000, after a 44-byte header.
 */
export function playTune(seconds: number, notes: readonly number[] = NOTES): Buffer {
  const length = Math.round(seconds * RATE)
  const file = Buffer.alloc(44 + length)
  file.write('RIFF', 0)
  file.writeUInt32LE(36 + length, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(RATE, 28)
  file.writeUInt16LE(1, 32)
  file.writeUInt16LE(8, 34)
  file.write('data', 36)
  file.writeUInt32LE(length, 40)
  for (let at = 0; at < length; at++) {
    const time = at / RATE
    const sinceNote = time % NOTE_SECONDS
    const pitch = notes[Math.floor(time / NOTE_SECONDS) % notes.length]!
    // Each note swells over its first 0.02 seconds, then decays, which avoids a click at its
    // start. Staying below 60 around the midpoint 128 keeps samples within a byte.
    const loudness = 60 * Math.min(1, sinceNote * 50) * Math.exp(-2.5 * sinceNote)
    file[44 + at] = Math.round(128 + loudness * Math.sin(2 * Math.PI * pitch * time))
  }
  return file
}
