/** Reads the title, the artist and the album that a music file contains. */
import type { MediaFields } from '../media.ts'
import type { World } from '../World.ts'

type SongTags = Pick<MediaFields, 'title' | 'artist' | 'album'>

/** In a damaged file, the search for tags could take minutes. The upload doesn't wait for that. */
const MAX_WAIT_MS = 1000
const MAX_LENGTH = 200

/**
 * Matches Chinese text that was read with the wrong encoding. Many music files don't name their encoding, so 周杰伦
 * becomes ÖÜ½ÜÂ×. In other languages, such letters hardly ever come in pairs.
 */
const IS_MISREAD = /^(?=.*[^\0-\x7F])(?:[\0-\x7F]|[\xA1-\xFE]{2})+$/

function clean(text = ''): string | undefined {
  const words = IS_MISREAD.test(text) ? new TextDecoder('gbk').decode(Buffer.from(text, 'latin1')) : text
  return words.trim().slice(0, MAX_LENGTH) || undefined
}

/** Returns nothing for a file without readable tags. Only the parts of the file that have tags are read. */
export async function readSongTags(world: World, id: string): Promise<SongTags> {
  const [{ parseFromTokenizer }, { fromBlob }] = await Promise.all([import('music-metadata'), import('strtok3')])
  try {
    const file = fromBlob(await world.files.open(id), { abortSignal: AbortSignal.timeout(MAX_WAIT_MS) })
    const { common } = await parseFromTokenizer(file, { duration: false, skipCovers: true })
    return { title: clean(common.title), artist: clean(common.artist), album: clean(common.album) }
  } catch {
    return {}
  }
}
