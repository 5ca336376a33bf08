import { playTones, type Tone } from '@/media/audio/playTones'

/** One of the two tones that are played when a call is connected, and when it has ended. */
const tone = (frequency: number, start: number, length: number): Tone => ({
  frequency,
  start,
  length,
  volume: 0.32,
  attack: 0.015,
})
const CONNECTED = [tone(523.25, 0, 0.16), tone(783.99, 0.13, 0.24)]
const HUNG_UP = [tone(659.25, 0, 0.15), tone(440, 0.12, 0.26)]

export const playConnectedTones = (): void => playTones(CONNECTED)
export const playHungUpTones = (): void => playTones(HUNG_UP)
