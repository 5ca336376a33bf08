import { appLogger } from '@/core/log/appLogger'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { generateUuid } from '@/core/storage/generateUuid'
import { UnderWay } from '@/core/storage/UnderWay'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { ChatMessage } from '../types'
import type { ChatSendOptions } from '../useChatController'
import { takeOverEarlierVoices } from './earlierVoiceOutbox'

/** A recording made without a network. It belongs to one user, and waits in the order in which it was spoken. */
export interface ChatVoiceOutboxEntry {
  /** Also the id of the message that shows it. */
  localMessageId: string
  userId: string
  /** Sent again with the same one, the message is made only once. */
  clientId: string
  blob: Blob
  duration: number
  sessionId?: string
  /** What goes along with the question that it becomes: skills, and what lay beside it. */
  question?: ChatSendOptions
  createdAt: number
}

/** Where a recording goes, however often it is sent. */
export type VoiceDestination = Partial<Pick<ChatVoiceOutboxEntry, 'clientId' | 'sessionId' | 'question'>>

export type OutboxVoice = ChatVoiceOutboxEntry & VoiceRecordingResult

export const VOICE_OFFLINE_QUEUED_TEXT = '已离线，联网后自动发送'

/** Its code comes after the composer, which takes text without it. */
const openDatabase = async () => (await import('./voiceDatabase')).voiceDatabase

/** Where each waiting recording can be heard in this window, until it has arrived. */
const urls = new Map<string, string>()

function releaseUrl(localMessageId: string): void {
  URL.revokeObjectURL(urls.get(localMessageId) ?? '')
  urls.delete(localMessageId)
}

/** How many of a user have not arrived, in whichever conversation. */
export async function countOutboxVoices(userId: string): Promise<number> {
  const { voices, underWay } = await openDatabase()
  return (await voices.where({ userId }).count()) + (await underWay.where({ userId }).count())
}

/** At a sign-out. */
export async function forgetOutboxVoices(userId: string): Promise<void> {
  const { voices, underWay } = await openDatabase()
  for (const id of await voices.where({ userId }).primaryKeys()) releaseUrl(id)
  await voices.where({ userId }).delete()
  await underWay.where({ userId }).delete()
}

const voicesUnderWay = new UnderWay('velmorine:voice-under-way:')

/** Keeps a recording on the device while it is sent, so that it outlives its page. Call the answer when that has ended. */
export async function keepWhileSending(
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

/** For one that another chat is to send. Left behind by a closed page, it is sent by the next one. */
export function keepForChat(voice: VoiceRecordingResult, sessionId: string) {
  const keeping = keepWhileSending(voice, { sessionId })
  return { end: () => void keeping.then((letGo) => letGo()) }
}

/** A window was closed while it sent: the server takes the same recording only once. */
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

/** Takes the recording over, with its address; null when it cannot be kept. */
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

/** False once it has arrived, from whichever tab, or was deleted, or its user has left. */
export const isInVoiceOutbox = async (id: string): Promise<boolean> =>
  (await (await openDatabase()).voices.get(id))?.userId === getCurrentUserId()

/** As `isInVoiceOutbox`, but at once, and only as far as this window knows. */
export const isKnownOutboxVoice = (id: string): boolean => urls.has(id)

/** The voice messages that wait in one conversation, or in all, each with its recording. */
export async function listOutboxVoices(sessionKey?: string): Promise<OutboxVoice[]> {
  const userId = getCurrentUserId()
  if (!userId) return []
  // One that is added while the list is read is not missing from it.
  const known = [...urls.keys()]
  try {
    const { voices } = await openDatabase()
    await takeOverEarlierVoices(userId, (earlier) => voices.bulkPut(earlier))
    await takeOverAbandonedVoices(userId)
    const waiting = await voices.where({ userId }).sortBy('createdAt')
    const isWaiting = new Set(waiting.map(({ localMessageId }) => localMessageId))
    for (const id of known) if (!isWaiting.has(id)) releaseUrl(id)
    return waiting
      .filter(({ sessionId }) => !sessionKey || (sessionId ?? DEFAULT_CHAT_SESSION_ID) === sessionKey)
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
