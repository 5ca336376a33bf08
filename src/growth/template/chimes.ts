/** Small sounds made on the spot. Where there is no sound, nothing happens. */
interface Tone {
  type: OscillatorType
  frequency: number
  start: number
  length: number
  volume: number
}

const ATTACK = 0.01
let output: AudioContext | undefined

function play(tones: readonly Tone[]): void {
  try {
    output ??= new AudioContext()
    if (output.state === 'suspended') void output.resume().catch(() => undefined)
    for (const { type, frequency, start, length, volume } of tones) {
      const begin = output.currentTime + start
      const oscillator = new OscillatorNode(output, { type, frequency })
      const gain = new GainNode(output, { gain: 0 })
      gain.gain.setValueAtTime(0, begin)
      gain.gain.linearRampToValueAtTime(volume, begin + ATTACK)
      gain.gain.exponentialRampToValueAtTime(0.001, begin + length)
      oscillator.connect(gain).connect(output.destination)
      oscillator.start(begin)
      oscillator.stop(begin + length)
    }
  } catch {
    // Older web views have no such output.
  }
}

export const playRewardChime = (): void =>
  play([
    { type: 'sine', frequency: 1318.5, start: 0, length: 0.35, volume: 0.16 },
    { type: 'sine', frequency: 1975.5, start: 0.05, length: 0.4, volume: 0.1 },
  ])

export const playLevelUpArpeggio = (): void =>
  play(
    [523.25, 659.25, 783.99, 1046.5].map((frequency, index) => ({
      type: 'triangle',
      frequency,
      start: index * 0.12,
      length: 0.5,
      volume: 0.14,
    })),
  )
