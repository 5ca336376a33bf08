import { appLogger } from '@/core/log/appLogger'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { getCurrentUserId } from '@/localdata/currentUser'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { ChatMessage } from '../types'

/** Recordings made without a link. They belong to one user, and wait in the order in which they were spoken. */
export interface ChatVoiceOutboxEntry {
  /** Also the id of the message that shows it. */
  localMessageId: string
  fileCacheId: string
  duration: number
  sessionId?: string
  createdAt: number
}

export type OutboxVoice = ChatVoiceOutboxEntry & VoiceRecordingResult

export const VOICE_OFFLINE_QUEUED_TEXT = '已离线，联网后自动发送'

const keyFor = (userId: string): string => `chat-voice-outbox:${userId}`

const keyOf = (): string | null => {
  const userId = getCurrentUserId()
  return userId && keyFor(userId)
}

/** Where each waiting recording can be heard in this window, until it has arrived. */
const urls = new Map<string, string>()

function releaseUrl(url: string, localMessageId: string): void {
  URL.revokeObjectURL(url)
  urls.delete(localMessageId)
}

/** At a sign-out; the recordings go with the other files of the user. */
export function forgetOutboxVoices(userId: string): void {
  urls.forEach(releaseUrl)
  localStorage.removeItem(keyFor(userId))
}

function readEntries(): ChatVoiceOutboxEntry[] {
  const key = keyOf()
  if (!key) return []
  try {
    return (JSON.parse(localStorage.getItem(key) ?? '[]') as ChatVoiceOutboxEntry[] | null) ?? []
  } catch (failure) {
    appLogger.warn('[ChatVoiceOutbox] 读取离线语音队列失败', { error: String(failure) })
    return []
  }
}

function writeEntries(entries: readonly ChatVoiceOutboxEntry[]): void {
  const key = keyOf()
  if (!key) return
  try {
    if (entries.length) localStorage.setItem(key, JSON.stringify(entries))
    else localStorage.removeItem(key)
  } catch (failure) {
    appLogger.warn('[ChatVoiceOutbox] 写入离线语音队列失败', { error: String(failure) })
    throw failure
  }
}

/** Takes the recording over, with its address; null when it cannot be kept. */
export async function enqueueOfflineVoice(
  { blob, url, duration }: VoiceRecordingResult,
  sessionId?: string,
): Promise<OutboxVoice | null> {
  if (!keyOf()) return null
  try {
    const createdAt = Date.now()
    const { id: fileCacheId } = await fileStorageService.saveFile(blob, 'audio')
    const localMessageId = `voice-offline-${createdAt}`
    const entry: ChatVoiceOutboxEntry = { localMessageId, fileCacheId, duration, sessionId, createdAt }
    writeEntries([...readEntries(), entry])
    urls.set(localMessageId, url)
    appLogger.info('[ChatVoiceOutbox] 离线语音已入队，联网后自动发送', { id: localMessageId, duration })
    return { ...entry, blob, url }
  } catch (failure) {
    appLogger.error('[ChatVoiceOutbox] 离线语音入队失败', { error: String(failure) })
    return null
  }
}

/** False once it has arrived, was deleted, or its user has left. */
export const isInVoiceOutbox = (id: string): boolean =>
  readEntries().some(({ localMessageId }) => localMessageId === id)

/** Those of one conversation, each with its recording. */
export async function listOutboxVoices(sessionKey: string): Promise<OutboxVoice[]> {
  const own = readEntries().filter(({ sessionId }) => (sessionId ?? DEFAULT_CHAT_SESSION_ID) === sessionKey)
  const found = await Promise.all(
    own.map(async (entry) => ({ entry, blob: await fileStorageService.getFile(entry.fileCacheId) })),
  )
  const lost = found.flatMap(({ entry, blob }) => (blob ? [] : entry.localMessageId))
  if (lost.length) {
    appLogger.warn('[ChatVoiceOutbox] 本地音频已丢失，清理待发记录', { ids: lost })
    writeEntries(readEntries().filter(({ localMessageId }) => !lost.includes(localMessageId)))
  }
  return found.flatMap(({ entry, blob }) => (blob ? { ...entry, blob, url: urlOf(entry.localMessageId, blob) } : []))
}

function urlOf(localMessageId: string, blob: Blob): string {
  const url = urls.get(localMessageId) ?? URL.createObjectURL(blob)
  urls.set(localMessageId, url)
  return url
}

export async function removeOutboxVoice(localMessageId: string): Promise<void> {
  const entries = readEntries()
  const entry = entries.find((each) => each.localMessageId === localMessageId)
  if (!entry) return
  writeEntries(entries.filter((each) => each !== entry))
  const url = urls.get(localMessageId)
  if (url) releaseUrl(url, localMessageId)
  await fileStorageService
    .deleteFile(entry.fileCacheId)
    .catch((failure: unknown) => appLogger.warn('[ChatVoiceOutbox] 清理离线语音文件失败', { error: String(failure) }))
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
