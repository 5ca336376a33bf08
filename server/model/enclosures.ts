/** What came with the latest messages of a chat: texts to read and, for a model that sees, pictures. */
import type { UserContent } from 'ai'
import { remainingMedia, type Media } from '../media.ts'
import { readPieces } from '../media/mediaFiles.ts'
import { readSmallJpeg } from '../media/pictures.ts'
import { isReadable, readDocument } from '../media/readDocument.ts'
import { takeFrame } from '../media/videoCovers.ts'
import { mediaIdsOf, quotedIn, type Said } from '../messages.ts'
import { isLiving } from '../resources/trash.ts'
import type { Bytes } from '../storage/FileStore.ts'
import type { World } from '../World.ts'
import { cutAt } from './cutAt.ts'

export interface Enclosures {
  /** Each stands with the message that is about it: what a model has read there it need not read again. */
  texts: readonly { message: Said; text: string }[]
  pictures: readonly Bytes[]
}

/** Also those of the drive that the message speaks of, but none that is private. */
export const filesOf = (world: World, { references = [], ...message }: Said): Media[] =>
  remainingMedia(world, message.userId, [...mediaIdsOf(message), ...references.flatMap(({ fileId }) => fileId ?? [])])

/** One asks about a picture at once, and about a document for a while. */
const LATEST_WITH_PICTURES = 6
const LATEST_WITH_TEXTS = 20
const MOST_PICTURES = 5
const MOST_TEXTS = 3
/** The rest of the prompt is for what was said. */
const MOST_OF_FILES = 8_000

/** Each file with the latest message that is about it: one can also quote the message that brought it. */
function filesIn(world: World, messages: readonly Said[]): [Media, Said][] {
  const files = messages.flatMap((message) =>
    [quotedIn(world, message) ?? [], message]
      .flat()
      .flatMap((each) => filesOf(world, each))
      .map((file) => [file, message] as const),
  )
  return [...new Map(files)].filter(([file]) => isLiving(file))
}

export async function enclosuresOf(world: World, messages: readonly Said[], canSee: boolean): Promise<Enclosures> {
  const photos = filesIn(world, messages.slice(-LATEST_WITH_PICTURES)).filter(([{ type }]) => type === 'image')
  const documents = filesIn(world, messages.slice(-LATEST_WITH_TEXTS)).filter(([file]) => isReadable(file))
  const latest = documents.slice(-MOST_TEXTS)
  const texts = latest.map(async ([file, message]) => {
    const text = cutAt(MOST_OF_FILES / latest.length, await readDocument(world, file))
    return { message, text: `<文件 名字="${file.filename}">\n${text || '（读不出文字，可能是扫描的）'}\n</文件>` }
  })
  const pictures = canSee ? photos.slice(-MOST_PICTURES).map(([photo]) => showPicture(world, photo)) : []
  return {
    texts: await Promise.all(texts),
    pictures: (await Promise.all(pictures)).filter((picture) => picture !== undefined),
  }
}

/** A photo, or a moment of a video, as models take it; nothing where it can't be drawn. */
export async function showPicture(world: World, media: Media, second = 0): Promise<Bytes | undefined> {
  const { userId, id, type } = media
  const draw = () => (type === 'video' ? takeFrame(() => readPieces(world, id), second) : readSmallJpeg(world, id))
  const picture = await draw().catch(() => undefined)
  // It may have become private meanwhile.
  return remainingMedia(world, userId, [id]).some(isLiving) ? picture : undefined
}

/** Services whose models see nothing may know no other content than a text. */
export const withPictures = (text: string, pictures: readonly Bytes[] = []): UserContent =>
  pictures.length
    ? [{ type: 'text', text }, ...pictures.map((image) => ({ type: 'image' as const, image, mediaType: 'image/jpeg' }))]
    : text
