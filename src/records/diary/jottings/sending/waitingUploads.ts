import { VOICE_OFFLINE_QUEUED_TEXT } from '@/chat/engine/messages/speechResults'
import { getCurrentUserId } from '@/localdata/currentUser'
import { db, type MediaUploadTask } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import { JOTTING_SOURCE, type Jotting, type JottingPlace } from '../list/jotting'

/** The jottings whose files still have to be uploaded, including those whose upload has failed. */
export async function listWaitingUploads({ goalId, date }: JottingPlace): Promise<Jotting[]> {
  const userId = getCurrentUserId()
  const all = await db.mediaUploads.orderBy('createdAt').toArray()
  const files = new Set(all.flatMap(({ fileCacheIds }) => fileCacheIds))
  for (const [fileId, url] of urls) if (!files.has(fileId) && urls.delete(fileId)) URL.revokeObjectURL(url)
  const isListed = ({ payload, ...task }: MediaUploadTask) =>
    task.userId === userId && (!goalId || payload.goalId === goalId) && (!date || payload.date === date)
  return Promise.all((await mediaUploadQueue.listed(all.filter(isListed))).map(waitingJotting))
}

/** Converts a queued upload to a jotting. Its files are shown from this device. */
export async function waitingJotting(task: MediaUploadTask): Promise<Jotting> {
  const { id, type, payload, fileCacheIds, fileNames, createdAt, status, localMessageId = id } = task
  const urls = (await Promise.all(fileCacheIds.map(urlOf))).filter((url) => url !== undefined)
  const time = createdAt.toISOString()
  const hasFailed = status === 'failed'
  const common = {
    id: localMessageId,
    clientId: id,
    role: 'user' as const,
    source: JOTTING_SOURCE,
    content: payload.content ?? '',
    timestamp: time,
    createdAt: time,
    ...(payload.date && { date: payload.date }),
    sending: !hasFailed,
    error: hasFailed,
  }
  switch (type) {
    case 'image':
      return { ...common, type, imageUrl: urls[0], imageUrls: urls }
    case 'video':
      return { ...common, type, videoUrl: urls[0], videoFile: { id: '', filename: fileNames[0] ?? '' } }
    case 'file':
      return { ...common, type, content: payload.content ?? fileNames[0] }
    case 'audio':
      return payload.isAudioFile
        ? { ...common, type, audioUrl: urls[0] }
        : {
            ...common,
            type: 'voice',
            content: VOICE_OFFLINE_QUEUED_TEXT,
            audioUrl: urls[0],
            duration: payload.duration,
            offlineQueued: !hasFailed,
          }
  }
}

/** One object URL for each file, reused when the page is opened again. */
const urls = new Map<string, string>()

async function urlOf(fileId: string): Promise<string | undefined> {
  const url = urls.get(fileId) ?? (await fileStorageService.getLocalUrl(fileId))
  if (url) urls.set(fileId, url)
  return url ?? undefined
}
