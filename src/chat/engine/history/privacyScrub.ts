import { stableMediaIdentity } from '@/localdata/files/mediaIdentity'
import { buildQuotePreview, withoutQuotedContent, type QuotePreview } from '../summaries/buildQuotePreview'
import type { ChatFile, ChatMediaItem, ChatMessage, ChatReference } from '../types'

/** Removes files that were deleted or moved into the private vault from the messages that show them. */

type Message = ChatMessage & { videoFileIds?: string[]; audioFile?: ChatFile }
type WithVideo = { id?: string; livePhotoVideo?: { id?: string } | null }

const idsOf = (file: WithVideo | undefined): (string | undefined)[] => [file?.id, file?.livePhotoVideo?.id]

export function messageFileIds(source: ChatMessage): string[] {
  const message = source as Message
  const images = [
    message.imageFileId,
    ...idsOf(message.imageFile),
    ...(message.imageFileIds ?? []),
    ...(message.imageFiles ?? []).flatMap(idsOf),
  ]
  const ids: Record<string, () => (string | undefined)[]> = {
    image: () => images,
    video: () => [
      message.videoFileId,
      message.videoFile?.id,
      ...(message.videoFileIds ?? []),
      ...(message.videoFiles ?? []).map(({ id }) => id),
      ...images,
      ...(message.mediaItems ?? []).flatMap(idsOf),
    ],
    file: () => [message.fileFileId, message.fileFile?.id],
    audio: () => [message.audioFileId, message.audioFile?.id],
    voice: () => [message.audioFileId, message.audioFile?.id],
  }
  return [...new Set(ids[message.type]?.() ?? [])].filter((id): id is string => Boolean(id))
}

interface Kept {
  ids: string[]
  files: ChatFile[]
  urls: string[]
  hasChanged: boolean
}

/** Removes the files in `gone`. `files` and `urls` are in the same order as `ids`. */
function keepPublic(ids: string[], files: ChatFile[] = [], urls: string[] = [], gone: ReadonlySet<string>): Kept {
  const stays = (id: string | undefined) => !id || !gone.has(id)
  const kept = {
    ids: ids.filter(stays),
    files: files.filter((file, at) => stays(ids[at] ?? file.id)),
    urls: urls.filter((_, at) => stays(ids[at])),
  }
  const hasChanged = kept.ids.length < ids.length || kept.files.length < files.length || kept.urls.length < urls.length
  return { ...kept, hasChanged }
}

const listOrNone = <T>(list: T[]): T[] | undefined => (list.length ? list : undefined)

function without<T extends object>(message: T, fields: string[]): T {
  return Object.fromEntries(Object.entries(message).filter(([name]) => !fields.includes(name))) as T
}

const IMAGE_FIELDS = ['imageFile', 'imageFileId', 'imageFiles', 'imageFileIds', 'imageUrls', 'imageUrl']

export function imageIds({ imageFileIds, imageFiles, imageFileId, imageFile }: Message): string[] {
  if (imageFileIds?.length) return imageFileIds
  if (imageFiles?.length) return imageFiles.map(({ id }) => id)
  const only = imageFileId || imageFile?.id
  return only ? [only] : []
}

function keptImageFields(message: Message, kept: Kept, gone: ReadonlySet<string>): Partial<Message> {
  const isSinglePublic = !gone.has(message.imageFileId || (message.imageFile?.id ?? ''))
  return {
    ...(message.imageFileIds && { imageFileIds: listOrNone(kept.ids) }),
    ...(message.imageFiles && { imageFiles: listOrNone(kept.files) }),
    ...(message.imageUrls && { imageUrls: listOrNone(kept.urls) }),
    imageFileId: kept.ids[0],
    imageFile: kept.files[0] ?? (isSinglePublic ? message.imageFile : undefined),
    imageUrl: kept.urls[0] ?? (isSinglePublic ? message.imageUrl : undefined),
  }
}

export function videoIds({ videoFileIds, videoFiles, videoFileId }: Message): string[] {
  if (videoFileIds?.length) return videoFileIds
  if (videoFiles?.length) return videoFiles.map(({ id }) => id)
  return videoFileId ? [videoFileId] : []
}

function scrubImage(message: Message, gone: ReadonlySet<string>): Message {
  const kept = keepPublic(imageIds(message), message.imageFiles, message.imageUrls, gone)
  if (!kept.hasChanged) return message
  if (!kept.ids.length && !kept.urls.length && !kept.files.length)
    return { ...without(message, [...IMAGE_FIELDS, 'imageDescription']), privacyLocked: true }
  return { ...message, ...keptImageFields(message, kept, gone) }
}

function scrubVideo(message: Message, gone: ReadonlySet<string>): Message {
  const { videoFileIds, videoFiles, videoFileId, mediaItems = [] } = message
  const videos = keepPublic(videoIds(message), videoFiles, message.videoUrls, gone)
  const images = keepPublic(imageIds(message), message.imageFiles, message.imageUrls, gone)
  const media = mediaItems.filter(({ id }: ChatMediaItem) => !id || !gone.has(id))
  if (!videos.hasChanged && !images.hasChanged && media.length === mediaItems.length) return message
  if (!videos.ids.length && !images.ids.length && !media.length) {
    const video = ['videoFile', 'videoFileIds', 'videoFiles', 'videoUrl', 'videoUrls', 'thumbnailUrl', 'mediaItems']
    return { ...without(message, [...video, ...IMAGE_FIELDS]), privacyLocked: true }
  }
  const firstId = videos.ids[0] ?? videoFileId
  const isSame = firstId === videoFileId
  return {
    ...message,
    ...(images.hasChanged && keptImageFields(message, images, gone)),
    ...(videoFileIds && { videoFileIds: listOrNone(videos.ids) }),
    ...(videoFiles && { videoFiles: listOrNone(videos.files) }),
    ...(message.videoUrls && { videoUrls: listOrNone(videos.urls) }),
    ...(message.mediaItems && { mediaItems: listOrNone(media) }),
    videoFileId: firstId,
    videoFile: videos.files[0] ?? (isSame && videos.ids.length ? message.videoFile : undefined),
    videoUrl: videos.urls[0] ?? (isSame && videos.ids.length ? message.videoUrl : undefined),
    thumbnailUrl: isSame ? message.thumbnailUrl : videos.files[0]?.thumbnailUrl,
  }
}

function scrubMessageFiles(source: ChatMessage, gone: ReadonlySet<string>): ChatMessage {
  const message = source as Message
  if (!messageFileIds(message).some((id) => gone.has(id))) return message
  const left = withoutFiles(message, gone)
  // The content of a message without text is the name of its file, which is removed too.
  const names = filesOf(message).flatMap(({ id, filename }) => (gone.has(id) && filename ? [filename] : []))
  return left.content && names.includes(left.content) ? { ...left, content: '' } : left
}

const filesOf = ({
  imageFile,
  imageFiles = [],
  videoFile,
  videoFiles = [],
  fileFile,
  audioFile,
}: Message): ChatFile[] =>
  [imageFile, ...imageFiles, videoFile, ...videoFiles, fileFile, audioFile].filter((file) => file !== undefined)

function withoutFiles(message: Message, gone: ReadonlySet<string>): ChatMessage {
  switch (message.type) {
    case 'image':
      return scrubImage(message, gone)
    case 'video':
      return scrubVideo(message, gone)
    case 'file':
      return { ...without(message, ['fileUrl', 'fileFile']), fileFileId: '', privacyLocked: true }
    case 'audio':
    case 'voice':
      return { ...without(message, ['audioUrl', 'audioFile']), audioFileId: '', privacyLocked: true }
    default:
      return message
  }
}

export interface PrivacyChange {
  fileIds: string[]
  /** True when the files went into the vault, false when they came out. */
  privacy: boolean
  /** The files were deleted permanently. They are removed from their messages in the same way. */
  isDeleted?: boolean
  /** The names of the files and the stable parts of their URLs. Some quotes can be recognized only by these. */
  shownAs?: string[]
}

/** Removes deleted files from a message. The message itself is removed only if no other file and no text is left. */
function withoutDeletedFiles(message: ChatMessage, gone: ReadonlySet<string>): ChatMessage[] {
  // A voice message stays, because its transcript can still be read.
  if (message.type === 'voice') return [message]
  const left = scrubMessageFiles(message, gone)
  if (left === message || !left.privacyLocked) return [left]
  const words = left.content?.trim()
  // The content of a message without text is one of these placeholders, which don't count as text.
  const hasWords = words && !['[图片]', message.fileFile?.filename, message.videoFile?.filename].includes(words)
  return hasWords ? [{ ...left, type: 'text', privacyLocked: false }] : []
}

export function scrubPrivatizedFiles(messages: ChatMessage[], change: PrivacyChange): ChatMessage[] {
  const { fileIds, privacy, isDeleted } = change
  const files = new Set(fileIds)
  if (!files.size) return messages
  if (isDeleted) return messages.flatMap((message) => withoutDeletedFiles(message, files))
  const changed = privacy
    ? withoutQuotes(
        messages.map((message) => withoutReferences(scrubMessageFiles(message, files), files)),
        messages,
        change,
      )
    : messages.map((message) => {
        const isTouched = message.privacyLocked || messageFileIds(message).some((id) => files.has(id))
        return isTouched ? { ...message, privacyLocked: false } : message
      })
  return changed.some((message, at) => message !== messages[at]) ? changed : messages
}

/** Keeps the file card below a text, but removes the name and the content of the private file. */
function withoutReferences(message: ChatMessage, gone: ReadonlySet<string>): ChatMessage {
  const { references = [] } = message
  const isGone = ({ fileId, id }: ChatReference) => gone.has((fileId ?? id) as string)
  if (!references.some(isGone)) return message
  const bare = ({ id, fileId, type }: ChatReference): ChatReference => ({ id, fileId, type })
  return { ...message, references: references.map((each) => (isGone(each) ? bare(each) : each)) }
}

function withoutQuotes(messages: ChatMessage[], before: readonly ChatMessage[], change: PrivacyChange): ChatMessage[] {
  const files = new Set(change.fileIds)
  const scrubbed = new Map(messages.filter((message, at) => message !== before[at]).map((each) => [each.id, each]))
  const shows = showsPrivateFile(change)
  const follow = (quote: QuotePreview): QuotePreview => {
    const quoted = scrubbed.get(quote.id ?? '')
    if (quoted) return buildQuotePreview(quoted, quote.authorName)
    const left = scrubMessageFiles(quote as ChatMessage, files)
    return shows(left) ? withoutQuotedContent(left) : left
  }
  return messages.map((message) => {
    const quote = message.quotedMessage
    const left = quote && follow(quote)
    return left === quote ? message : { ...message, quotedMessage: left }
  })
}

interface ShownQuote {
  type?: string
  content?: string
  thumbnailUrl?: string
  mediaUrl?: string
}

/** Returns a function that checks if a quote shows one of the files. For quotes whose message isn't loaded. */
export function showsPrivateFile({ shownAs = [] }: Pick<PrivacyChange, 'shownAs'>) {
  const signs = new Set(shownAs)
  return ({ type, content = '', thumbnailUrl, mediaUrl }: ShownQuote): boolean =>
    (type !== 'text' && signs.has(content)) ||
    [thumbnailUrl, mediaUrl].some((url) => url && signs.has(stableMediaIdentity(url)))
}
