import { generateUuid } from '@/core/storage/generateUuid'
import type { ChatVoiceOutboxEntry } from './voiceOutbox'

type EarlierEntry = Pick<ChatVoiceOutboxEntry, 'localMessageId' | 'duration' | 'sessionId' | 'createdAt'> & {
  fileCacheId: string
}

/**
 * Moves the voice messages that an earlier release has queued into the database. That release stored the list in
 * localStorage and the audio as files.
 */
export async function migrateVoiceOutbox(
  userId: string,
  keep: (entries: ChatVoiceOutboxEntry[]) => Promise<unknown>,
): Promise<void> {
  const key = `chat-voice-outbox:${userId}`
  const stored = localStorage.getItem(key)
  if (!stored) return
  const { fileStorageService } = await import('@/localdata/files/fileStorageService')
  const earlier = parse(stored)
  const found = await Promise.all(
    earlier.map(async ({ fileCacheId, ...entry }) => {
      const blob = await fileStorageService.getFile(fileCacheId)
      return blob ? [{ ...entry, userId, clientId: generateUuid(), blob }] : []
    }),
  )
  await keep(found.flat())
  localStorage.removeItem(key)
  for (const { fileCacheId } of earlier) await fileStorageService.deleteFile(fileCacheId).catch(() => undefined)
}

function parse(stored: string): EarlierEntry[] {
  try {
    const entries: unknown = JSON.parse(stored)
    return Array.isArray(entries) ? (entries as EarlierEntry[]) : []
  } catch {
    return []
  }
}
