/** The message store. It holds jottings ("daily_note") and chat messages, which differ in their `source`. */
import { unescape } from 'node:querystring'
import type { Context } from 'hono'
import { isSttPlaceholderText } from '../src/chat/engine/messages/speechResults.ts'
import { asText } from './http/readRequest.ts'
import { describeMedia, isSignature, mediaOf, mediaUrl, privateIds, remainingMedia, type Media } from './media.ts'
import { withoutCompanions } from './media/livePhotos.ts'
import { isNotDeleted } from './resources/trash.ts'
import type { WebPage } from './resources/webPages.ts'
import { perWorld } from './storage/perWorld.ts'
import type { RecordTable, Stored } from './storage/RecordStore.ts'
import { withoutPrivate } from './storage/withoutPrivate.ts'
import type { World } from './World.ts'

export interface MessageFields {
  clientId?: string
  source: string
  sessionId: string | null
  goalId: string | null
  role: 'user' | 'assistant' | 'system'
  type: string
  content: string
  timestamp: string
  quotedMessageId?: string | null
  /** Only for replies of 小汐, because their `createdAt` is the time when the reply began. */
  finishedAt?: string
  /** Set on messages that 小汐 sends on its own initiative. */
  noticeType?: string
  audioFileId?: string
  imageFileId?: string
  imageFileIds?: string[]
  videoFileId?: string
  videoFileIds?: string[]
  fileFileId?: string
  duration?: number
  mediaOrder?: string[]
  /** A folder of the drive. */
  folderId?: string
  references?: { fileId?: string; [field: string]: unknown }[]
  [field: string]: unknown
}
export type Message = MessageFields & Stored
/**
 * A message as the model reads it. What the user says in a call isn't stored as a message, so most fields are optional.
 */
export type ChatMessage = Pick<Message, 'userId' | 'role' | 'content'> & Partial<MessageFields>
/** What `isPrivate` needs: the user and, if the message has any, the ids of its files. */
type WithFiles = Partial<MessageFields> & Pick<Stored, 'userId'>

export const messagesOf = (world: World): RecordTable<MessageFields> => world.records.table<MessageFields>('messages')

/**
 * The user's messages in the order of the chat. The table has another order: a reply is stored when it is finished, but
 * stands where it began.
 */
export const messagesByTime = (world: World, userId: string): Message[] =>
  messagesOf(world)
    .all(userId)
    .sort((a, b) => Number(a.timestamp > b.timestamp) - Number(a.timestamp < b.timestamp))

/** The time of the last change to a message or to the one that it quotes, because a message is shown with its quote. */
function changedAt(world: World, message: Message): string {
  const { userId, quotedMessageId, updatedAt } = message
  if (!quotedMessageId) return updatedAt
  const deletedAt = () => messagesOf(world).removed!().find(userId, quotedMessageId)?.createdAt ?? ''
  const quotedAt = quotedIn(world, message)?.updatedAt ?? deletedAt()
  return quotedAt > updatedAt ? quotedAt : updatedAt
}

/**
 * Those of the messages that were created or changed after the time `since`, the oldest change first, and the ids of all
 * messages that were deleted after it. `nextSince` is the time for the next request.
 */
export function changesSince(world: World, userId: string, messages: Message[], since: string, limit: number) {
  const newer = messages
    .map((message) => ({ message, at: changedAt(world, message) }))
    .filter(({ at }) => at > since)
    .sort((a, b) => a.at.localeCompare(b.at))
  // Messages that were changed at the same time are returned together: the next request would leave out the others.
  const end = newer[limit - 1]?.at
  const changed = end ? newer.filter(({ at }) => at <= end) : newer
  const truncated = newer.length > changed.length
  const deleted = messagesOf(world).removed!().all(userId)
  const newlyDeleted = deleted.filter(({ createdAt }) => createdAt > since)
  // If messages are left for the next request, it must not begin after them.
  const lastDeletion = truncated ? undefined : newlyDeleted.at(-1)?.createdAt
  return {
    changed: changed.map(({ message }) => message),
    deletedIds: newlyDeleted.map(({ id }) => id),
    nextSince: [since, changed.at(-1)?.at ?? '', lastDeletion ?? ''].sort().at(-1),
    truncated,
  }
}

/** Whether the user has sent this URL in a chat. Jottings don't count, because a model may have written them. */
export function hasSent(world: World, userId: string, url: string): boolean {
  const address = url.replace(/^https?:\/\/|\/$/g, '')
  // The app may send 茶 as %E8%8C%B6.
  const spellings = [address, unescape(address)]
  return messagesOf(world)
    .all(userId)
    .filter(({ role, source }) => role === 'user' && source === 'chat')
    .some(({ content }) => spellings.some((each) => content.includes(each)))
}

/** The typed or transcribed text. The placeholder that the app shows when nothing was understood counts as no text. */
export function typedOrSpokenText({ content, voiceText }: Partial<MessageFields>): string {
  const words = content || asText(voiceText)
  return isSttPlaceholderText(words) ? '' : words.trim()
}

/** The latest timestamp of each user that `nextTimestamp` has returned. */
const lastTimestamps = perWorld(() => new Map<string, number>())

/**
 * A timestamp that no other message of the user has or gets, even if the message with it is stored later. Devices ask for
 * the messages before a timestamp: if two messages had the same one, a device could miss one of them.
 */
export function nextTimestamp(world: World, userId: string): string {
  const known = lastTimestamps(world)
  const stored = messagesByTime(world, userId).at(-1)?.timestamp ?? '1970'
  const next = Math.max(Date.now(), Date.parse(stored) + 1, (known.get(userId) ?? 0) + 1)
  known.set(userId, next)
  return new Date(next).toISOString()
}

/** Returns `time`, or the first later timestamp that no other message of the user has. */
function freeTimestamp(world: World, userId: string, time: string): string {
  const taken = new Set(
    messagesOf(world)
      .all(userId)
      .map(({ timestamp }) => timestamp),
  )
  let free = Date.parse(time)
  while (taken.has(new Date(free).toISOString())) free += 1
  return new Date(free).toISOString()
}

/** With `startedAt`, the message stands among the messages of that time. Otherwise it is the last one. */
export function addMessage(world: World, userId: string, fields: Partial<MessageFields>, startedAt?: string): Message {
  const timestamp = startedAt ? freeTimestamp(world, userId, startedAt) : nextTimestamp(world, userId)
  return messagesOf(world).insert(userId, {
    source: 'chat',
    sessionId: null,
    goalId: null,
    role: 'user',
    type: 'text',
    content: '',
    ...fields,
    timestamp,
    createdAt: timeOfWriting((fields as Partial<Stored>).createdAt ?? fields.timestamp, timestamp),
  })
}

/**
 * A message that was written offline keeps the time when it was written. A time in the future comes from a device with
 * a fast clock, and would put the message below its answer.
 */
const timeOfWriting = (told: unknown, now: string): string => {
  const written = Date.parse(String(told))
  return written < Date.parse(now) ? new Date(written).toISOString() : now
}

const idsOf = (one: unknown, many: unknown): string[] => {
  const ids = Array.isArray(many) ? many.filter((id) => typeof id === 'string') : []
  return ids.length || typeof one !== 'string' || !one ? ids : [one]
}

export const mediaIdsOf = (message: Partial<MessageFields>): string[] => [
  ...idsOf(message.imageFileId, message.imageFileIds),
  ...idsOf(message.videoFileId, message.videoFileIds),
  ...idsOf(message.audioFileId, undefined),
  ...idsOf(message.fileFileId, undefined),
]

/** The ids of the files, web pages and folders that a message contains or mentions. */
export const shownIdsOf = (message: Message): string[] => [
  ...mediaIdsOf(message),
  ...(message.references ?? []).flatMap(({ fileId }) => fileId ?? []),
  ...(message.folderId ? [message.folderId] : []),
]

/** The user's messages that contain this file. */
export const messagesWith = (world: World, userId: string, fileId: string): Message[] =>
  messagesOf(world)
    .all(userId)
    .filter((message) => mediaIdsOf(message).includes(fileId))

/** Renames a file, and the messages whose text is its old name: that text would otherwise look like words of the user. */
export function renameFile(world: World, media: Media, filename: string): Media {
  for (const message of messagesWith(world, media.userId, media.id))
    if (message.content === media.filename) messagesOf(world).update(message, { content: filename })
  return mediaOf(world).update(media, { filename, ...(media.title && { title: filename }) })
}

/**
 * Whether the text of a message must not be shown or passed on, not even to the user's own diary, graph or connected
 * programs. That is so when all its files are in the private space: the text is often the transcript of a recording.
 */
export function isPrivate(world: World, message: WithFiles): boolean {
  const ids = mediaIdsOf(message)
  return privateIds(world, message.userId, ids).length > 0 && !remainingMedia(world, message.userId, ids).length
}

/**
 * Whether the text of a message must not be shown to other users. Unlike with `isPrivate`, this is also so when all its
 * files are deleted or in the trash. The user still sees the text then.
 */
export function isHiddenFromOthers(world: World, message: WithFiles): boolean {
  const ids = mediaIdsOf(message)
  return ids.length > 0 && !remainingMedia(world, message.userId, ids).some(isNotDeleted)
}

export const quotedIn = (world: World, { userId, quotedMessageId }: WithFiles): Message | undefined =>
  messagesOf(world).find(userId, quotedMessageId ?? '')

/** A message with its files and the message that it quotes. */
export function describeMessage(world: World, c: Context, message: Message) {
  const quoted = quotedIn(world, message)
  return { ...describeFiles(world, c, message), quotedMessage: quoted ? describeFiles(world, c, quoted) : null }
}

const MEDIA_ADDRESS = /https?:\/\/[^/"\\\s]+(\/api\/media\/([\w-]+)\?Expires=(\d+)&Signature=(\w+))/g

/**
 * Stored texts and cards contain complete URLs, but the server may have another port or host name after a restart or on
 * another device. URLs that this server has signed get the current origin, all others stay as they are.
 */
export function withCurrentUrls<T>(world: World, c: Context, kept: T): T {
  const text = JSON.stringify(kept)
  const { origin } = new URL(c.req.url)
  const moved = text.replace(MEDIA_ADDRESS, (address, path: string, id: string, expires: string, signature: string) =>
    isSignature(world, id, expires, signature) ? origin + path : address,
  )
  return moved === text ? kept : (JSON.parse(moved) as T)
}

/** Adds the message's files with fresh URLs. */
function describeFiles(world: World, c: Context, message: Message) {
  const { userId } = message
  const filesOf = (ids: string[]) => remainingMedia(world, userId, ids).map((media) => describeMedia(world, c, media))
  const images = filesOf(idsOf(message.imageFileId, message.imageFileIds))
  const videos = filesOf(idsOf(message.videoFileId, message.videoFileIds))
  const [audio] = filesOf(idsOf(message.audioFileId, undefined))
  const [file] = filesOf(idsOf(message.fileFileId, undefined))
  return {
    ...withCurrentUrls(world, c, message),
    // Without `hasVoice` the app would show a private recording as a text message, with everything that was said.
    ...(isPrivate(world, message) && { privacyLocked: true, hasVoice: message.type === 'voice' }),
    ...(images.length > 0 && {
      imageFileId: images[0]?.id,
      imageFileIds: images.map(({ id }) => id),
      imageUrl: images[0]?.url,
      imageUrls: images.map(({ url }) => url),
      imageFile: images[0],
      imageFiles: images,
      width: images[0]?.width,
      height: images[0]?.height,
    }),
    ...(videos.length > 0 && {
      videoFileId: videos[0]?.id,
      videoUrl: videos[0]?.url,
      videoUrls: videos.map(({ url }) => url),
      videoFile: videos[0],
      videoFiles: videos,
      duration: videos[0]?.duration,
      mediaItems: inOrder([...images, ...videos], message.mediaOrder).map((media) => ({
        id: media.id,
        type: media.type,
        url: media.url,
        thumbUrl: media.thumbnailUrl,
        duration: media.duration,
        livePhotoVideo: media.livePhotoVideo,
      })),
    }),
    ...(audio && { hasVoice: message.type === 'voice', audioUrl: audio.url, audioFile: audio }),
    ...(file && { fileUrl: file.url, fileFile: file }),
    ...(message.references && {
      references: message.references.map((reference) => ({ ...describeReference(world, c, userId, reference) })),
    }),
    ...(message.folderId && { card: describeFolder(world, userId, message.folderId) }),
  }
}

/** Adds the URL and the present name of a referenced file or page. */
function describeReference(world: World, c: Context, userId: string, reference: { fileId?: string }) {
  const id = reference.fileId ?? ''
  const [media] = remainingMedia(world, userId, [id])
  if (media) {
    const { filename, url, thumbnailUrl } = describeMedia(world, c, media)
    return { ...reference, filename, url, thumbnailUrl }
  }
  const page = withoutPrivate(world.records.table<WebPage>('webPages')).find(userId, id)
  if (!page) return reference
  const { title, screenshotId } = page
  return {
    ...reference,
    filename: title,
    url: `/pages?token=${id}`,
    thumbnailUrl: screenshotId && mediaUrl(world, c, screenshotId),
  }
}

export function describeFolder(world: World, userId: string, folderId: string) {
  const folders = world.records.table<{ name: string; parentId: string | null }>('driveFolders').all(userId)
  const folder = folders.find(({ id }) => id === folderId)
  const below = (id: string): string[] =>
    folders.filter(({ parentId }) => parentId === id).flatMap((child) => [child.id, ...below(child.id)])
  const ids = below(folderId)
  const isInside = (item: { folderId?: string | null; deletedAt?: string | null }) =>
    !item.deletedAt && [folderId, ...ids].includes(item.folderId ?? '')
  const files = withoutCompanions(mediaOf(world).all(userId).filter(isInside))
  const pages = withoutPrivate(world.records.table<WebPage>('webPages')).all(userId).filter(isInside)
  return {
    type: 'directory',
    id: folderId,
    name: folder?.name,
    deleted: !folder,
    folderCount: ids.length,
    fileCount: files.length + pages.length,
    totalSize: files.reduce((sum, { size }) => sum + size, 0),
  }
}

function inOrder<T extends { id: string }>(items: T[], order: string[] = []): T[] {
  const placeOf = (item: T) => (order.includes(item.id) ? order.indexOf(item.id) : order.length)
  return items.sort((a, b) => placeOf(a) - placeOf(b))
}
