/** Invented transcripts and image descriptions for tests. The same file always gets the same ones. */
import type { Recognition } from './Recognition.ts'

export const FAKE_TRANSCRIPTS = [
  '今天傍晚的风很舒服，我绕远路走回了家。',
  '明天上午记得把体检约上。',
  '刚才路过花店，买了一小把洋甘菊。',
]
const PICTURE = '傍晚的江边，**月亮**刚升起来，水面映着一道碎光。'
const FILM = '在山顶的观景台等日出，天色从深蓝慢慢转成橘红。'
export const FAKE_DESCRIPTIONS = [PICTURE, FILM]
const CHAPTERS = ['天还黑着，镜头对着东边的山谷', '地平线出现第一道光', '太阳越过山脊']

/** The next transcripts in a user's calls, as set by a test. The key is the id of the user. */
export const nextTranscripts = new Map<string, string[]>()

/** Spreads the pieces evenly over `length`. Returns each with its start and end. */
const spread = (pieces: readonly string[], length: number): [string, number, number][] =>
  pieces.map((piece, at) => [piece, (at * length) / pieces.length, ((at + 1) * length) / pieces.length])

export const FAKE_RECOGNITION: Recognition = {
  transcribe({ id, seconds }) {
    const text =
      nextTranscripts.get(id)?.shift() ??
      FAKE_TRANSCRIPTS[Buffer.from(id).reduce((sum, byte) => sum + byte, 0) % FAKE_TRANSCRIPTS.length]!
    const sentences = spread(text.match(/[^，。]+[，。]?/g) ?? [], seconds * 1000)
    const segments = sentences.map(([said, from, to]) => ({
      startMs: Math.round(from),
      endMs: Math.round(to),
      text: said,
    }))
    return Promise.resolve({ text, segments })
  },
  describeImage({ type, duration }) {
    if (type !== 'video') return Promise.resolve({ description: PICTURE, segments: [] })
    const chapters = spread(CHAPTERS, duration || 6)
    const segments = chapters.map(([description, startSec, endSec]) => ({ startSec, endSec, description }))
    return Promise.resolve({ description: FILM, segments })
  },
}
