/** Detects speech in the sound of a microphone, which has 16,000 samples a second. */

interface Listener {
  onStart: () => void
  /** `speech` begins a moment before speech was detected, because the first sound of a word is soft. */
  onEnd: (speech: Buffer) => void
}

const SAMPLES_A_MS = 16
const STEP_MS = 20
/**
 * The volume above which a sound may be speech, as a share of the maximum. A quiet room is well below, a voice close to
 * the phone well above.
 */
const THRESHOLD = 0.012
const SPEECH_MS = 150
const QUIET_MS = 700
/** Single sounds that are further apart than this, such as footsteps, never add up to speech. */
const GAP_MS = 300
const BEFORE_MS = 800
/** Speech ends after this much sound, even without a pause: next to a television there is never one. */
const MAX_SPEECH_MS = 60_000

export class SpeechDetector {
  private heardMs = 0
  private quietMs = 0
  private isOpen = false
  /** Samples in little-endian order, as the app sends them and sound files need them. */
  private readonly sound: Buffer[] = []

  constructor(private readonly listener: Listener) {}

  listen(samples: Int16Array): void {
    const step = STEP_MS * SAMPLES_A_MS
    for (let at = 0; at < samples.length; at += step) this.measure(samples.subarray(at, at + step))
  }

  /** Ends the present speech, even without a pause. */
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
    if (this.heardMs >= MAX_SPEECH_MS) this.finish()
  }
}

const strengthOf = (samples: Int16Array): number =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length) / 32_768
