/*
 * Turns raw history items into the message objects of the chat list. The items are cleaned, their
 * UI blocks restored, and then each is converted on its own, so that one failure doesn't lose the
 * rest. For one item, a chain of functions is tried in order: null hands the item to the next one,
 * and the text case takes whatever remains. Along the way, cards go into the card store and
 * expiring picture and video URLs are refreshed.
 */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isContextChatSession } from '@/core/navigation/chatLinks'
import { followPrivateFiles } from '@/media/private/vaultFiles'
import { putChatCard, putChatCardWithKey } from '../cards/store'
import { withoutQuotedCard } from '../chatContext'
import { messageFileIds } from '../history/privacyScrub'
import type { ChatHistoryItem, ChatMediaItem, ChatMessage } from '../types'
import { todoCardAnchorKey } from './cardKeys'
import { refreshImageUrl, refreshLivePhotoVideoUrl, refreshSignedUrl } from './signedUrls'
import { restoreUiBlocks } from './uiBlockStore'

/** False for chats about one diary or goal: their messages are in the main chat, which is requested without an id. */
export const isHistorySessionId = (sessionId: string | null | undefined): sessionId is string =>
  Boolean(sessionId) && !isContextChatSession(sessionId)

/** Converts history items of the server into the messages of the list. */
export async function normalizeChatMessages(items: readonly ChatHistoryItem[]): Promise<ChatMessage[]> {
  const valid = items.flatMap((item) => cleanItem(item) ?? [])
  // Must run after the cleaning, because it destructures each `uiSpec` entry and would throw on
  // null. It needs the whole list, since the answer to a block is looked for in later user
  // messages.
  restoreUiBlocks(valid)
  const messages = await Promise.all(
    valid.map((item) =>
      normalizeChatMessage(item).catch((failure: unknown) => {
        // Catching per item keeps `Promise.all` from rejecting the whole list. The empty array
        // then vanishes in `flat()`.
        appLogger.warn('[Chat] 无法读取的消息已跳过', { messageId: item.id, error: failureText(failure) })
        return []
      }),
    ),
  )
  followPrivateFiles(messages.flat().flatMap((each) => (each.privacyLocked ? messageFileIds(each) : [])))
  return messages.flat()
}

/**
 * Arrays pass too; null doesn't, although its `typeof` is 'object'.
 */
const isRecord = (value: unknown): boolean => typeof value === 'object' && value !== null
/**
 * A value that isn't an array becomes undefined, but an array keeps its good entries: `[null,
 * 'x']` gives `[]`.
 */
const recordsOf = <T>(list: T[] | undefined): T[] | undefined =>
  Array.isArray(list) ? list.filter(isRecord) : undefined

/** Removes malformed fields. Returns undefined for an item without an id, which can be neither shown nor deleted. */
function cleanItem(item: ChatHistoryItem): ChatHistoryItem | undefined {
  if (!isRecord(item) || typeof item.id !== 'string' || !item.id) return undefined
  const { role, quotedMessage, references, cards, card, uiSpec } = item
  // The markdown code uses NUL characters as placeholders, so the text must not contain any.
  const content = typeof item.content === 'string' ? item.content.replaceAll('\0', '') : undefined
  // The spread comes first so that the cleaned fields replace the raw ones. The result is a copy;
  // the item itself stays unchanged.
  return {
    ...item,
    content: role === 'user' && content ? withoutQuotedCard(content) : content,
    quotedMessage: isRecord(quotedMessage) ? quotedMessage : null,
    references: recordsOf(references),
    cards: recordsOf(cards),
    card: isRecord(card) ? card : undefined,
    uiSpec: recordsOf(uiSpec),
  }
}

/** Matches what the server puts into the content of a message without text, such as [图片]. */
const PLACEHOLDER = /^\s*\[[^[\]]{1,4}\]\s*$/

type Details = Partial<ChatMessage> & Pick<ChatMessage, 'type'>

/**
 * The order decides for items that fit several kinds: an item of type 'file' with `hasVoice`
 * becomes a voice message. Once a function returns an object, the later ones don't run, so they
 * neither request URLs nor store cards.
 */
export async function normalizeChatMessage(item: ChatHistoryItem): Promise<ChatMessage> {
  const details =
    (await normalizeImageMessage(item, item.privacyLocked)) ??
    cardDetails(item) ??
    voiceDetails(item) ??
    fileDetails(item) ??
    (await normalizeVideoMessage(item, item.privacyLocked)) ??
    locationDetails(item) ??
    shareDetails(item) ??
    textDetails(item)
  const { id, role, timestamp, createdAt, quotedMessage, references, feedback, thinking, content } = item
  // The details of these four kinds carry no content, so real words are added here. '[视频]' has two
  // characters in brackets and is dropped as a placeholder, while '海边的浪' is kept.
  const hasWords = ['image', 'video', 'voice', 'file'].includes(details.type) && content && !PLACEHOLDER.test(content)
  return {
    id,
    role,
    timestamp,
    createdAt,
    quotedMessage: quotedMessage ?? null,
    quotedMessageId: item.quotedMessageId ?? quotedMessage?.id ?? null,
    references,
    feedback: feedback ?? null,
    ...(hasWords && { content }),
    ...(thinking && { thinking: { content: thinking, isStreaming: false, isComplete: true } }),
    ...details,
  }
}

/**
 * Runs the calls in parallel and keeps the order of the list. A missing list gives undefined,
 * which `Promise.all` passes through. One rejected call rejects the whole result.
 */
const all = <T, R>(list: readonly T[] | undefined, refresh: (item: T) => Promise<R>): Promise<R[]> | undefined =>
  list && Promise.all(list.map(refresh))

/**
 * An image has either a list of URLs, a single URL, or no URL but a privacy lock. In any other
 * case the result is null, and a later function of the chain takes the item.
 */
export async function normalizeImageMessage(item: ChatHistoryItem, privacyLocked?: boolean): Promise<Details | null> {
  if (item.type !== 'image') return null
  const { imageFileIds, imageDescription } = item
  if (item.imageUrls?.length) {
    const [imageUrls, imageFiles] = await Promise.all([
      all(item.imageUrls, refreshImageUrl),
      all(item.imageFiles, refreshLivePhotoVideoUrl),
    ])
    // The first file stands for the whole message, so its width and height take precedence over
    // those of the item.
    const imageFile = imageFiles?.[0] ?? item.imageFile
    return {
      type: 'image',
      imageFileId: imageFileIds?.[0] ?? item.imageFileId ?? '',
      imageUrl: imageUrls![0],
      imageUrls,
      imageFile,
      imageFiles,
      width: imageFile?.width ?? item.width,
      height: imageFile?.height ?? item.height,
      imageFileIds,
      imageDescription,
      privacyLocked,
    }
  }
  // An empty `imageUrls` list also leads here, because the branch above needs at least one entry.
  if (item.imageUrl) {
    const [imageUrl, imageFile] = await Promise.all([
      refreshImageUrl(item.imageUrl),
      item.imageFile && refreshLivePhotoVideoUrl(item.imageFile),
    ])
    return {
      type: 'image',
      imageFileId: item.imageFileId ?? '',
      imageUrl,
      imageFile,
      imageDescription,
      width: imageFile?.width ?? item.width,
      height: imageFile?.height ?? item.height,
      privacyLocked,
    }
  }
  if (!privacyLocked) return null
  const { imageFile, imageFiles } = item
  // An empty id counts as missing: '' with `imageFileIds` of ['a'] gives 'a'.
  const imageFileId = item.imageFileId || (imageFileIds?.[0] ?? '')
  return { type: 'image', imageFileId, imageFileIds, imageFile, imageFiles, privacyLocked }
}

/** Cards that the text refers to by a token are put into the card store. Any other card is shown below the text. */
function cardDetails(item: ChatHistoryItem): Details | null {
  // An empty `cards` list is treated like a missing one, so the single `card` is looked at next.
  const { content, cardType, cardEntityId, card, cards } = item
  const asText: Details = { type: 'text', content, cardType, cardEntityId }
  if (cards?.length) {
    for (const each of cards) {
      if (each.type === 'todo') putChatCardWithKey('todo', todoCardAnchorKey(each), each)
      else putChatCard(each)
    }
    return asText
  }
  if (!card) return null
  // A card with type 'goal' and id '7' counts as part of the text only if the content includes
  // `[[card:goal:7]]`.
  if (card.id && content?.includes(`[[card:${card.type}:${card.id}]]`)) {
    putChatCard(card)
    return asText
  }
  // Both the item and the card must be marked as a digest. The message then stays a text and
  // carries the card as `noticeCard`.
  if (item.noticeType === 'daily_digest' && card.type === 'daily_digest')
    return { ...asText, noticeType: 'daily_digest', noticeCard: card }
  return { type: 'card', content, card }
}

/**
 * Goes by `hasVoice`, not by `type`. The defaults replace undefined but not null.
 */
function voiceDetails(item: ChatHistoryItem): Details | null {
  if (!item.hasVoice) return null
  const { audioFileId = '', audioUrl, duration = 0, voiceText, privacyLocked } = item
  return { type: 'voice', audioFileId, audioUrl, duration, voiceText, privacyLocked }
}

function fileDetails(item: ChatHistoryItem): Details | null {
  if (item.type !== 'file') return null
  const { fileFile, fileUrl, privacyLocked } = item
  return { type: 'file', fileFileId: item.fileFileId || (fileFile?.id ?? ''), fileFile, fileUrl, privacyLocked }
}

/**
 * A missing or empty URL gives undefined without a request.
 */
const refreshOptional = async (url: string | undefined): Promise<string | undefined> =>
  url ? refreshSignedUrl(url) : undefined

const refreshMediaItem = async (media: ChatMediaItem): Promise<ChatMediaItem> => {
  const video = media.livePhotoVideo
  // The order of this array must match the names on the left.
  const [url, thumbUrl, videoUrl] = await Promise.all([media.url, media.thumbUrl, video?.url].map(refreshOptional))
  // Without a video URL, `livePhotoVideo` becomes null as a whole, even if it has other fields.
  return { ...media, url, thumbUrl, livePhotoVideo: videoUrl ? { ...video, url: videoUrl } : null }
}

/**
 * All the refreshes run in parallel, so the wait is as long as the slowest one.
 */
export async function normalizeVideoMessage(item: ChatHistoryItem, privacyLocked?: boolean): Promise<Details | null> {
  if (item.type !== 'video') return null
  const { videoFile, videoFiles, imageFileId } = item
  const thumbnail = item.thumbnailUrl ?? videoFile?.thumbnailUrl
  const [videoUrl, thumbnailUrl, videoUrls, imageUrls, mediaItems, imageFiles] = await Promise.all([
    refreshOptional(item.videoUrl),
    refreshOptional(thumbnail),
    all(item.videoUrls, refreshSignedUrl),
    all(item.imageUrls, refreshImageUrl),
    all(item.mediaItems, refreshMediaItem),
    all(item.imageFiles, refreshLivePhotoVideoUrl),
  ])
  return {
    type: 'video',
    videoFileId: item.videoFileId || (videoFile?.id ?? ''),
    duration: item.duration ?? videoFile?.duration,
    videoUrl,
    thumbnailUrl,
    videoUrls,
    imageUrls,
    mediaItems,
    imageFiles,
    videoFile,
    videoFiles,
    imageFileId,
    privacyLocked,
  }
}

function locationDetails(item: ChatHistoryItem): Details | null {
  if (item.type !== 'location') return null
  const { latitude = 0, longitude = 0, locationName, address } = item
  return { type: 'location', latitude, longitude, locationName, address }
}

/**
 * A share whose `share` field isn't an object gives null and ends up as a text message.
 */
function shareDetails({ type, content, share }: ChatHistoryItem): Details | null {
  return type === 'share' && isRecord(share) ? { type: 'share', content, share } : null
}

/**
 * The end of the chain: it doesn't return null, so an item of an unknown type still becomes a
 * message.
 */
function textDetails(item: ChatHistoryItem): Details {
  const { content, goalId, goal, cardType, cardEntityId, retryable } = item
  const { noticeType, noticeGoals, noticeTask, noticeHabits } = item
  return {
    type: 'text',
    content,
    goalId,
    goal,
    cardType,
    cardEntityId,
    noticeType,
    noticeGoals,
    noticeTask,
    noticeHabits,
    retryable,
  }
}
