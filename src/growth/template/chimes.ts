/*
 * Plays the two short sounds of the growth system, each as a set of overlapping tones.
 */
import { playTones } from '@/media/audio/playTones'

const ATTACK = 0.01

export const playRewardChime = (): void =>
  playTones([
    { frequency: 1318.5, length: 0.35, volume: 0.16, attack: ATTACK },
    { frequency: 1975.5, start: 0.05, length: 0.4, volume: 0.1, attack: ATTACK },
  ])

/**
 * Each tone starts 0.12 after the one before but lasts 0.5, so they ring into each other. The
 * fourth starts at 0.36 and ends at 0.86.
 */
export const playLevelUpArpeggio = (): void =>
  playTones(
    [523.25, 659.25, 783.99, 1046.5].map((frequency, index) => ({
      type: 'triangle',
      frequency,
      start: index * 0.12,
      length: 0.5,
      volume: 0.14,
      attack: ATTACK,
    })),
  )
