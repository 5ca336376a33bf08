/** Tells speech from quiet in what a microphone sends: 16,000 samples a second. */

interface Listener {
  onStart: () => void
  /** With the moment before it: the first sound of a word is soft. */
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
  /** Low bytes before high ones, as the app sends them and as files have them. */
  private readonly sound: Buffer[] = []

  constructor(private readonly listener: Listener) {}

  listen(samples: Int16Array): void {
    const step = STEP_MS * SAMPLES_A_MS
    for (let at = 0; at < samples.length; at += step) this.measure(samples.subarray(at, at + step))
  }

  /** The turn is over, quiet or not. */
  finish(): void {
    this.heardMs = 0
    if (!this.isOpen) return
    this.isOpen = false
    this.listener.onEnd(Buffer.concat(this.sound.splice(0)))
  }

  private measure(samples: Int16Array): void {
    const milliseconds = samples.length / SAMPLES_A_MS
    this.sound.push(Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength))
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

const strengthOf = (samples: Int16Array): number =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length) / 32_768
