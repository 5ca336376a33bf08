/** Two tones each: the line stands, the line is gone. */

type Tone = [frequency: number, offset: number, duration: number]

const CONNECTED: Tone[] = [
  [523.25, 0, 0.16],
  [783.99, 0.13, 0.24],
]
const HUNG_UP: Tone[] = [
  [659.25, 0, 0.15],
  [440, 0.12, 0.26],
]

/** One for all calls: a call's own sound ends before the last tone does. */
let shared: AudioContext | undefined

function playCallTone(graph: AudioContext, [frequency, offset, duration]: Tone, volume = 0.32): void {
  const start = graph.currentTime + offset
  const gain = graph.createGain()
  gain.gain.setValueAtTime(0, start)
  gain.gain.linearRampToValueAtTime(volume, start + 0.015)
  gain.gain.exponentialRampToValueAtTime(0.001, start + duration)
  const tone = graph.createOscillator()
  tone.frequency.value = frequency
  tone.connect(gain).connect(graph.destination)
  tone.start(start)
  tone.stop(start + duration + 0.05)
}

function playTones(tones: readonly Tone[]): void {
  if (typeof AudioContext === 'undefined') return
  const graph = (shared ??= new AudioContext())
  if (graph.state !== 'running') void graph.resume().catch(() => undefined)
  for (const tone of tones) playCallTone(graph, tone)
}

export const playConnectedTones = (): void => playTones(CONNECTED)
export const playHungUpTones = (): void => playTones(HUNG_UP)
