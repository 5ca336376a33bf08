export interface Tone {
  frequency: number
  /** Seconds, as all below. It begins so long after the call. */
  start?: number
  length: number
  /** Its loudest, from 0 to 1; from there it dies away. */
  volume: number
  /** How long it takes to become that loud. */
  attack?: number
  type?: OscillatorType
}

/** One for the whole app: some web views allow only a few. */
let output: AudioContext | undefined

/** Short tones made on the spot. Phones let none sound unless the first comes within a tap. */
export function playTones(tones: readonly Tone[]): void {
  try {
    output ??= new AudioContext()
    // After a call or a long pause the phone has put it to rest.
    if (output.state !== 'running') void output.resume().catch(() => undefined)
    for (const tone of tones) play(output, tone)
  } catch {
    // Older web views have no such output: everything goes on without tones.
  }
}

/** After many tones: an open output keeps the phone's sound awake. The next tone opens another. */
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
