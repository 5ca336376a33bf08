/** The guides who speak in exercises, and where their recordings are. `tools/recordVoice.ts` makes them. */
import { createHash } from 'node:crypto'
import { join } from 'node:path'

/** `voice` is a voice of the speech program `espeak-ng`. */
export const GUIDES = [
  { id: 'wanchao', name: '晚潮', voice: 'cmn-latn-pinyin+f2' },
  { id: 'shanlan', name: '山岚', voice: 'cmn-latn-pinyin+m3' },
]

const FOLDER = join(import.meta.dirname, 'clips')

/** The name depends on the text, so a changed line has no recording until a new one is made. */
export const clipName = (line: string): string => createHash('sha256').update(line).digest('hex').slice(0, 12)

export const clipFile = (guideId: string, name: string): string => join(FOLDER, guideId, `${name}.mp3`)
