import { WHITE_NOISE_SOUND_LIST, type WhiteNoiseSound } from './catalogue'

/** Volumes from 0 to 1, by sound id. */
export type WhiteNoiseMix = Readonly<Record<string, number>>

export interface WhiteNoisePreset {
  id: string
  name: string
  sounds: WhiteNoiseMix
}

const mix = (id: string, name: string, sounds: WhiteNoiseMix): WhiteNoisePreset => ({
  id: `system-${id}`,
  name,
  sounds,
})

export const WHITE_NOISE_RECOMMENDED_MIXES: readonly WhiteNoisePreset[] = [
  mix('forest-morning', '林间清晨', { birds: 0.6, 'wind-in-trees': 0.5 }),
  mix('river-birds', '溪畔鸟语', { river: 0.5, birds: 0.6 }),
  mix('rainy-night', '雨夜', { 'light-rain': 0.6, thunder: 0.3 }),
  mix('window-rain', '窗边听雨', { 'rain-on-window': 0.6 }),
  mix('sea-breeze', '海浪与海鸥', { waves: 0.6, seagulls: 0.5 }),
  mix('campfire-night', '营火之夜', { campfire: 0.6, crickets: 0.4 }),
  mix('white-noise', '白噪音', { 'white-noise': 0.5 }),
  mix('pink-noise', '粉噪音', { 'pink-noise': 0.5 }),
  mix('night-crickets', '深夜虫鸣', { crickets: 0.5, clock: 0.3 }),
  mix('cafe', '咖啡馆', { cafe: 0.6, crowd: 0.4 }),
]

export const soundsOf = (sounds: WhiteNoiseMix): WhiteNoiseSound[] =>
  WHITE_NOISE_SOUND_LIST.filter(({ id }) => id in sounds)

interface Naming {
  /** The number of sounds that are named. The others are only counted. */
  most: number
  between: string
  others: (count: number) => string
}

/** The names of several sounds in one line, for example 细雨 · 雷声 · 鸟鸣 等 4 种. */
function nameSounds(sounds: readonly WhiteNoiseSound[], { most, between, others }: Naming): string {
  const named = sounds.slice(0, most).map(({ label }) => label)
  return named.join(between) + (sounds.length > most ? others(sounds.length) : '')
}

/** The text for players, for example 细雨 · 雷声. */
export const playingText = (sounds: readonly WhiteNoiseSound[]): string =>
  nameSounds(sounds, { most: 3, between: ' · ', others: (count) => ` 等 ${count} 种` })

/** The text below a mix in a list, for example 细雨、雷声. */
export const mixText = (sounds: readonly WhiteNoiseSound[]): string =>
  nameSounds(sounds, { most: 3, between: '、', others: (count) => `等${count}个` })

/** The default name of a custom mix, for example 细雨+雷声. */
export const mixName = (sounds: readonly WhiteNoiseSound[]): string =>
  nameSounds(sounds, { most: 4, between: '+', others: () => '等' })
