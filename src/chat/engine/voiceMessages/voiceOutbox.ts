import { appLogger } from '@/core/log/appLogger'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { generateUuid } from '@/core/storage/generateUuid'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { VOICE_OFFLINE_QUEUED_TEXT } from '../messages/speechResults'
import type { ChatMessage } from '../types'
import type { ChatSendOptions } from '../useChatController'
import { migrateVoiceOutbox } from './migrateVoiceOutbox'

/** A recording that waits on the device to be sent. The recordings of a user are sent in the order of `createdAt`. */
export interface ChatVoiceOutboxEntry {
  /** Also the id of the message in the list. */
  localMessageId: string
  userId: string
  /** The same for every attempt, so that the server creates only one message. */
  clientId: string
  blob: Blob
  duration: number
  /** The key under which its conversation stores what isn't sent yet. Mostly the id of the conversation. */
  sessionId?: string
  /** Options of the question that the recording becomes: skills, quote and attachments. */
  question?: ChatSendOptions
  createdAt: number
}

/** The conversation and the options with which a recording is sent. They are the same for every attempt. */
export type VoiceDestination = Partial<Pick<ChatVoiceOutboxEntry, 'clientId' | 'sessionId' | 'question'>>

export type OutboxVoice = ChatVoiceOutboxEntry & VoiceRecordingResult

/** Loaded lazily: the composer must be able to take text before the database code has arrived. */
const openDatabase = async () => (await import('./voiceDatabase')).voiceDatabase

/** Object URLs of the queued recordings in this window, by message id. They are revoked when a recording was sent. */
const urls = new Map<string, string>()

function releaseUrl(localMessageId: string): void {
  URL.revokeObjectURL(urls.get(localMessageId) ?? '')
  urls.delete(localMessageId)
}

/** Counts a user's recordings that have not been sent, in all conversations. */
export async function countOutboxVoices(userId: string): Promise<number> {
  const { voices, underWay } = await openDatabase()
  return (await voices.where({ userId }).count()) + (await underWay.where({ userId }).count())
}

/** Deletes all recordings of a user at sign-out. */
export async function forgetOutboxVoices(userId: string): Promise<void> {
  const { voices, underWay } = await openDatabase()
  for (const id of await voices.where({ userId }).primaryKeys()) releaseUrl(id)
  await voices.where({ userId }).delete()
  await underWay.where({ userId }).delete()
}

const voicesUnderWay = new ItemLocks('velmorine:voice-under-way:')

/**
 * Stores a recording on the device while it is being sent, in case the page is closed. Call the returned function when
 * sending has ended.
 */
export async function storeVoiceWhileSending(
  { blob, duration }: VoiceRecordingResult,
  { clientId = generateUuid(), ...place }: VoiceDestination,
): Promise<() => Promise<void>> {
  const userId = getCurrentUserId()
  if (!userId) return async () => undefined
  const createdAt = Date.now()
  const localMessageId = `voice-offline-${createdAt}`
  voicesUnderWay.begin(localMessageId)
  try {
    const { underWay } = await openDatabase()
    await underWay.put({ localMessageId, userId, clientId, blob, duration, ...place, createdAt })
  } catch (failure) {
    appLogger.warn('[ChatVoiceOutbox] 语音未能留底，直接发送', { error: String(failure) })
  }
  return async () => {
    await openDatabase()
      .then(({ underWay }) => underWay.delete(localMessageId))
      .catch(() => undefined)
    voicesUnderWay.end(localMessageId)
  }
}

/**
 * Stores a recording that another chat is about to send. If the app is closed before that, the recording is sent later
 * from the outbox.
 */
export function storeVoiceForChat(voice: VoiceRecordingResult, sessionId: string) {
  const keeping = storeVoiceWhileSending(voice, { sessionId })
  return { end: () => void keeping.then((letGo) => letGo()) }
}

/** Moves a recording into the outbox if its window was closed during sending. The server ignores duplicates. */
async function takeOverAbandonedVoices(userId: string): Promise<void> {
  const database = await openDatabase()
  const { voices, underWay } = database
  const kept = await underWay.where({ userId }).toArray()
  if (!kept.length) return
  const abandoned = await voicesUnderWay.abandoned(kept, ({ localMessageId }) => localMessageId)
  await database.transaction('rw', voices, underWay, async () => {
    await voices.bulkPut(abandoned)
    await underWay.bulkDelete(abandoned.map(({ localMessageId }) => localMessageId))
  })
}

/** Puts a recording into the outbox, which later revokes its `url`. Returns null if it can't be stored. */
export async function enqueueOfflineVoice(
  { blob, url, duration }: VoiceRecordingResult,
  { clientId = generateUuid(), ...place }: VoiceDestination = {},
): Promise<OutboxVoice | null> {
  const userId = getCurrentUserId()
  if (!userId) return null
  const createdAt = Date.now()
  const localMessageId = `voice-offline-${createdAt}`
  const entry = { localMessageId, userId, clientId, blob, duration, ...place, createdAt }
  try {
    await (await openDatabase()).voices.put(entry)
  } catch (failure) {
    appLogger.error('[ChatVoiceOutbox] 离线语音入队失败', { error: String(failure) })
    return null
  }
  urls.set(localMessageId, url)
  appLogger.info('[ChatVoiceOutbox] 离线语音已入队，联网后自动发送', { id: localMessageId, duration })
  return { ...entry, url }
}

/** False if the recording was sent from any tab, was deleted, or if its user has signed out. */
export const isInVoiceOutbox = async (id: string): Promise<boolean> =>
  (await (await openDatabase()).voices.get(id))?.userId === getCurrentUserId()

/** Like `isInVoiceOutbox`, but synchronous. Doesn't notice when another tab has sent or deleted the recording. */
export const isKnownOutboxVoice = (id: string): boolean => urls.has(id)

/** Returns the queued recordings that are stored under these keys, or all. */
export async function listOutboxVoices(...keys: readonly string[]): Promise<OutboxVoice[]> {
  const userId = getCurrentUserId()
  if (!userId) return []
  // Remember the ids before reading: a recording that is added meanwhile must not lose its URL below.
  const known = [...urls.keys()]
  try {
    const { voices } = await openDatabase()
    await migrateVoiceOutbox(userId, (earlier) => voices.bulkPut(earlier))
    await takeOverAbandonedVoices(userId)
    const waiting = await voices.where({ userId }).sortBy('createdAt')
    const isWaiting = new Set(waiting.map(({ localMessageId }) => localMessageId))
    for (const id of known) if (!isWaiting.has(id)) releaseUrl(id)
    return waiting
      .filter(({ sessionId }) => !keys.length || keys.includes(sessionId ?? DEFAULT_CHAT_SESSION_ID))
      .map((entry) => ({ ...entry, url: urlOf(entry) }))
  } catch (failure) {
    appLogger.warn('[ChatVoiceOutbox] 读取离线语音队列失败', { error: String(failure) })
    return []
  }
}

function urlOf({ localMessageId, blob }: ChatVoiceOutboxEntry): string {
  const url = urls.get(localMessageId) ?? URL.createObjectURL(blob)
  urls.set(localMessageId, url)
  return url
}

export async function removeOutboxVoice(localMessageId: string): Promise<void> {
  releaseUrl(localMessageId)
  await (await openDatabase()).voices.delete(localMessageId)
}

export const outboxVoiceMessage = (entry: OutboxVoice): ChatMessage => ({
  id: entry.localMessageId,
  type: 'voice',
  role: 'user',
  content: VOICE_OFFLINE_QUEUED_TEXT,
  audioFileId: '',
  audioUrl: entry.url,
  duration: entry.duration,
  sessionId: entry.sessionId,
  timestamp: new Date(entry.createdAt).toISOString(),
  offlineQueued: true,
})
