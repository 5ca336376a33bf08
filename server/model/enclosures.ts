/** What came with the latest messages of a chat: texts to read and, for a model that sees, pictures. */
import { remainingMedia, type Media } from '../media.ts'
import { quotedIn, type Said } from '../messages.ts'
import { readPieces } from '../resources/mediaFiles.ts'
import { isLiving } from '../resources/trash.ts'
import { takeFrame } from '../resources/videoCovers.ts'
import { readSmallJpeg } from '../smallPictures.ts'
import type { Bytes } from '../storage/FileStore.ts'
import { isText, readText } from '../textFiles.ts'
import type { World } from '../World.ts'
import { cutAt, filesOf, type Enclosures } from './prompt.ts'

const LATEST_MESSAGES = 6
const MOST_PICTURES = 5
const MOST_TEXTS = 3
/** The rest of the prompt is for what was said. */
const MOST_LETTERS = 8_000

export async function enclosuresOf(world: World, messages: readonly Said[], canSee: boolean): Promise<Enclosures> {
  const latest = messages.slice(-LATEST_MESSAGES)
  const quoted = latest.flatMap((message) => quotedIn(world, message) ?? [])
  const files = [...new Set([...quoted, ...latest].flatMap((message) => filesOf(world, message).filter(isLiving)))]
  const photos = canSee ? files.filter(({ type }) => type === 'image').slice(-MOST_PICTURES) : []
  const texts = files.filter(isText).slice(-MOST_TEXTS)
  const pictures = await Promise.all(photos.map((photo) => showPicture(world, photo)))
  const told = texts.map(async ({ id, filename }) => {
    const text = cutAt(MOST_LETTERS / texts.length, await readText(world, id))
    return `<文件 名字="${filename}">\n${text}\n</文件>`
  })
  return { text: (await Promise.all(told)).join('\n\n'), pictures: pictures.filter((picture) => picture !== undefined) }
}

/** A photo, or a moment of a video, as models take it; nothing where it can't be drawn. */
export async function showPicture(world: World, media: Media, second = 0): Promise<Bytes | undefined> {
  const { userId, id, type } = media
  const draw = () => (type === 'video' ? takeFrame(() => readPieces(world, id), second) : readSmallJpeg(world, id))
  const picture = await draw().catch(() => undefined)
  // It may have become private meanwhile.
  return remainingMedia(world, userId, [id]).some(isLiving) ? picture : undefined
}
