/** The files sent with the latest messages of a chat: the text of documents and, if the model can see, pictures. */
import type { UserContent } from 'ai'
import { remainingMedia, type Media } from '../media.ts'
import { readChunks } from '../media/mediaFiles.ts'
import { readSmallJpeg } from '../media/pictures.ts'
import { isReadable, readDocument } from '../media/readDocument.ts'
import { takeFrame } from '../media/videoCovers.ts'
import { mediaIdsOf, quotedIn, type ChatMessage } from '../messages.ts'
import { isNotDeleted } from '../resources/trash.ts'
import type { Bytes } from '../storage/FileStore.ts'
import type { World } from '../World.ts'
import { truncate } from './truncate.ts'

export interface Attachments {
  /**
   * Each text is placed at its message, not at the end. So the prompt keeps its beginning from one question to the
   * next, and the service can reuse what it has processed.
   */
  texts: readonly { message: ChatMessage; text: string }[]
  pictures: readonly Bytes[]
}

/**
 * The files that a message contains, and those of the drive that it refers to. Files in the private space are left out.
 */
export const filesOf = (world: World, { references = [], ...message }: ChatMessage): Media[] =>
  remainingMedia(world, message.userId, [...mediaIdsOf(message), ...references.flatMap(({ fileId }) => fileId ?? [])])

/**
 * How many of the latest messages are searched for files. Users ask about a picture at once, but about a document for
 * longer.
 */
const LATEST_WITH_PICTURES = 6
const LATEST_WITH_TEXTS = 20
const MAX_PICTURES = 5
const MAX_TEXTS = 3
/** The limit for all documents together. The rest of the prompt is for the messages. */
const MAX_FILE_CHARACTERS = 8_000

/**
 * Returns each file together with the latest message that contains it. The files of a quoted message count as files of
 * the message that quotes it.
 */
function filesIn(world: World, messages: readonly ChatMessage[]): [Media, ChatMessage][] {
  const files = messages.flatMap((message) =>
    [quotedIn(world, message) ?? [], message]
      .flat()
      .flatMap((each) => filesOf(world, each))
      .map((file) => [file, message] as const),
  )
  return [...new Map(files)].filter(([file]) => isNotDeleted(file))
}

export async function attachmentsOf(
  world: World,
  messages: readonly ChatMessage[],
  canSee: boolean,
): Promise<Attachments> {
  const photos = filesIn(world, messages.slice(-LATEST_WITH_PICTURES)).filter(([{ type }]) => type === 'image')
  const documents = filesIn(world, messages.slice(-LATEST_WITH_TEXTS)).filter(([file]) => isReadable(file))
  const latest = documents.slice(-MAX_TEXTS)
  const texts = latest.map(async ([file, message]) => {
    const text = truncate(MAX_FILE_CHARACTERS / latest.length, await readDocument(world, file))
    return { message, text: `<文件 名字="${file.filename}">\n${text || '（读不出文字，可能是扫描的）'}\n</文件>` }
  })
  const pictures = canSee ? photos.slice(-MAX_PICTURES).map(([photo]) => loadPicture(world, photo)) : []
  return {
    texts: await Promise.all(texts),
    pictures: (await Promise.all(pictures)).filter((picture) => picture !== undefined),
  }
}

/** A photo, or the frame of a video at `second`, in a format that models accept. Undefined if it can't be read. */
export async function loadPicture(world: World, media: Media, second = 0): Promise<Bytes | undefined> {
  const { userId, id, type } = media
  const draw = () => (type === 'video' ? takeFrame(() => readChunks(world, id), second) : readSmallJpeg(world, id))
  const picture = await draw().catch(() => undefined)
  // The user may have made the file private while it was being read.
  return remainingMedia(world, userId, [id]).some(isNotDeleted) ? picture : undefined
}

/**
 * Without pictures the content is a plain string, because services for text-only models may not accept anything else.
 */
export const withPictures = (text: string, pictures: readonly Bytes[] = []): UserContent =>
  pictures.length
    ? [{ type: 'text', text }, ...pictures.map((image) => ({ type: 'image' as const, image, mediaType: 'image/jpeg' }))]
    : text
