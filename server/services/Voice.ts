/** 小汐's voices, for calls and for reading aloud. */
import { runEspeak } from './runEspeak.ts'

export interface SpeechOptions {
  /** `pcm` is raw audio: 24,000 samples a second, 16 bits each. */
  format: 'mp3' | 'pcm'
  /** The `id` of one of the `VOICES`. */
  voiceId?: string
  /** The change of speed in percent: 0 is normal, 25 is a quarter faster. */
  speechRate?: number
}
export type Voice = (text: string, manner: SpeechOptions) => Promise<Uint8Array<ArrayBuffer>>

const WARM = { category: 'warm', categoryLabel: '温柔' }
const LIVELY = { category: 'lively', categoryLabel: '活泼' }
/** The voices that the app offers. */
export const VOICES = [
  { id: 'zhixingnv', name: '知性', gender: 'female', ...WARM, description: '沉静清楚，适合长文', vitality: 82 },
  { id: 'nuannan', name: '暖声', gender: 'male', ...WARM, description: '低缓温厚，适合睡前', vitality: 64 },
  { id: 'huoponv', name: '清甜', gender: 'female', ...LIVELY, description: '轻快明亮，适合早晨', vitality: 58 },
]
/** The names of each voice in the built-in program and in most services. An unknown id means the first voice. */
const NAMES: Record<string, { builtIn: string; service: string }> = {
  zhixingnv: { builtIn: 'cmn+f2', service: 'nova' },
  nuannan: { builtIn: 'cmn+m3', service: 'onyx' },
  huoponv: { builtIn: 'cmn+linda', service: 'shimmer' },
}
export const voiceNamesOf = (voiceId = '') => NAMES[voiceId] ?? NAMES.zhixingnv!

/** The normal speed of eSpeak, the built-in program. */
const WORDS_A_MINUTE = 180

/**
 * Prepares a text for the built-in program, which would read 15:00 as two numbers and a telephone number as an amount,
 * and would execute <break time="900s"/> as a command.
 */
const inWords = (text: string): string =>
  text
    .replaceAll('<', '小于')
    .replace(/\b(\d\d?):(\d\d)\b/g, (_, hour, minutes) => `${hour}点${minutes === '00' ? '' : `${minutes}分`}`)
    .replace(/\d{5,}(?<!00)(?!\d)/g, (digits) => Array.from(digits).join(' '))

/** The built-in voice. It needs no service, but sounds like a machine. */
export const builtInVoice: Voice = (text, { format, voiceId, speechRate = 0 }) =>
  runEspeak(inWords(text), {
    format,
    voice: voiceNamesOf(voiceId).builtIn,
    wordsPerMinute: Math.round(WORDS_A_MINUTE * (1 + speechRate / 100)),
  })

/** For tests: silence, a fifth of a second for each character. */
export const silentVoice: Voice = (text) => Promise.resolve(new Uint8Array((text.length * 24_000 * 2) / 5))
