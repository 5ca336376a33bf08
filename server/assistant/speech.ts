/** The voice that this server has. */
import { runEspeak } from '../runEspeak.ts'

/** Normal speech, in the program's own unit. */
const WORDS_A_MINUTE = 180
/** Making an MP3 of a minute takes a second. */
const MOST_LETTERS = 200

/** A short text is said aloud where the machine can; all else is silence of the right length. */
export async function speak(text: string, speechRate = 0): Promise<Buffer> {
  if (text.length > MOST_LETTERS) return silence(text, speechRate)
  const wordsPerMinute = Math.round(WORDS_A_MINUTE * (1 + speechRate / 100))
  return runEspeak(text, { wordsPerMinute }).catch(() => silence(text, speechRate))
}

const LETTERS_A_SECOND = 4.5
const FRAME_SECONDS = 0.036

/** Mono at 16 kHz and 8 kbit/s: every frame is its four-byte header and zeros, which decode to silence. */
const SILENT_FRAME = Buffer.alloc(36)
SILENT_FRAME.set([0xff, 0xf3, 0x18, 0xc0])

/** A true MP3. */
export function silence(text: string, speechRate = 0): Buffer {
  const seconds = Math.max(text.length / LETTERS_A_SECOND / (1 + speechRate / 100), 0.5)
  return Buffer.concat(Array.from({ length: Math.ceil(seconds / FRAME_SECONDS) }, () => SILENT_FRAME))
}

export const VOICES = [
  {
    id: 'zhixingnv',
    name: '知性',
    gender: 'female',
    category: 'warm',
    categoryLabel: '温柔',
    description: '沉静清楚，适合长文',
    vitality: 82,
  },
  {
    id: 'nuannan',
    name: '暖声',
    gender: 'male',
    category: 'warm',
    categoryLabel: '温柔',
    description: '低缓温厚，适合睡前',
    vitality: 64,
  },
  {
    id: 'huoponv',
    name: '清甜',
    gender: 'female',
    category: 'lively',
    categoryLabel: '活泼',
    description: '轻快明亮，适合早晨',
    vitality: 58,
  },
]
