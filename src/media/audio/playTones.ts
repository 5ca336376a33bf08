export interface Tone {
  frequency: number
  /** Delay before the tone starts. All times are in seconds. */
  start?: number
  length: number
  /** The highest volume, from 0 to 1. The tone fades out from there. */
  volume: number
  /** How long the tone takes to reach its highest volume. */
  attack?: number
  type?: OscillatorType
}

/** One audio context for the whole app, because some web views allow only a few. */
let output: AudioContext | undefined

/** Plays short generated tones. On phones they are silent unless the first call is made during a tap. */
export function playTones(tones: readonly Tone[]): void {
  try {
    output ??= new AudioContext()
    // The phone suspends the context after a call or a long pause.
    if (output.state !== 'running') void output.resume().catch(() => undefined)
    for (const tone of tones) play(output, tone)
  } catch {
    // Older web views have no AudioContext: the app works without tones.
  }
}

/**
 * Call after a series of tones: an open context keeps the phone's audio output active. The next tone opens a new one.
 */
export function closeTones(): void {
  void output?.close().catch(() => undefined)
  output = undefined
}

function play(context: AudioContext, tone: Tone): void {
  const { frequency, start = 0, length, volume, attack = 0, type = 'sine' } = tone
  const begin = context.currentTime + start
  const oscillator = context.createOscillator()
  oscillator.type = type
  oscillator.frequency.value = frequency
  const gain = context.createGain()
  gain.gain.setValueAtTime(attack ? 0 : volume, begin)
  if (attack) gain.gain.linearRampToValueAtTime(volume, begin + attack)
  gain.gain.exponentialRampToValueAtTime(0.001, begin + length)
  oscillator.connect(gain).connect(context.destination)
  oscillator.start(begin)
  oscillator.stop(begin + length)
}
