/** Tells speech from quiet in what a microphone sends: 16,000 samples a second. */

interface Listener {
  onStart: () => void
  /** With the moment before it, in which one begins softly. */
  onEnd: (speech: Buffer) => void
}

const SAMPLES_A_MS = 16
const STEP_MS = 20
/** Of the full strength. A quiet room lies well below, a voice before the phone well above. */
const THRESHOLD = 0.012
const SPEECH_MS = 150
const QUIET_MS = 700
/** Sounds further apart than this, such as steps, are no speech however many they are. */
const GAP_MS = 300
const BEFORE_MS = 800
/** Beside a television nobody falls silent. */
const LONGEST_MS = 60_000

export class SpeechDetector {
  private heardMs = 0
  private quietMs = 0
  private isOpen = false
  private sound: Int16Array[] = []

  constructor(private readonly listener: Listener) {}

  listen(samples: Int16Array): void {
    const step = STEP_MS * SAMPLES_A_MS
    for (let at = 0; at < samples.length; at += step) this.measure(samples.subarray(at, at + step))
  }

  /** The turn is over, quiet or not. */
  finish(): void {
    const wasOpen = this.isOpen
    this.isOpen = false
    this.heardMs = 0
    if (wasOpen) this.listener.onEnd(joined(this.sound.splice(0)))
  }

  private measure(samples: Int16Array): void {
    const milliseconds = samples.length / SAMPLES_A_MS
    this.sound.push(samples)
    if (!this.isOpen && this.sound.length > BEFORE_MS / STEP_MS) this.sound.shift()
    if (strengthOf(samples) < THRESHOLD) {
      this.quietMs += milliseconds
      if (this.isOpen && this.quietMs >= QUIET_MS) this.finish()
      else if (!this.isOpen && this.quietMs >= GAP_MS) this.heardMs = 0
      return
    }
    this.quietMs = 0
    this.heardMs += milliseconds
    if (!this.isOpen && this.heardMs >= SPEECH_MS) {
      this.isOpen = true
      this.listener.onStart()
    }
    if (this.heardMs >= LONGEST_MS) this.finish()
  }
}

/** As its bytes: low before high, as the app sends them and as files have them. */
const joined = (pieces: readonly Int16Array[]): Buffer =>
  Buffer.concat(pieces.map(({ buffer, byteOffset, byteLength }) => new Uint8Array(buffer, byteOffset, byteLength)))

function strengthOf(samples: Int16Array): number {
  let sum = 0
  for (const sample of samples) sum += sample * sample
  return Math.sqrt(sum / samples.length) / 32_768
}
