import { appLogger } from '@/core/log/appLogger'
import { generateLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '@/localdata/currentUser'
import { db, type VideoUploadTask } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'

type VideoPlace = Pick<VideoUploadTask, 'source' | 'content' | 'goalId' | 'date' | 'sessionId'>

const change = async (id: string, changes: Partial<VideoUploadTask>): Promise<void> => {
  await db.videoUploads.update(id, { ...changes, updatedAt: new Date() })
}

/**
 * Stores videos on this device until they are uploaded. No part of the app calls these functions: `MediaUploadQueue`
 * stores the videos of jottings, and the composer stores those of the chat.
 */
export const videoUploadTasks = {
  async enqueue(video: File, place: VideoPlace): Promise<{ taskId: string; fileCacheId: string }> {
    const userId = getCurrentUserId()
    if (!userId) throw new Error('请先登录')
    const { id: fileCacheId } = await fileStorageService.saveFile(video, 'video')
    const now = new Date()
    const taskId = generateLocalId()
    const task = { id: taskId, userId, fileCacheId, status: 'pending', createdAt: now, updatedAt: now } as const
    await db.videoUploads.add({ ...task, ...place })
    return { taskId, fileCacheId }
  },

  getPendingTasks: async (): Promise<VideoUploadTask[]> =>
    (await db.videoUploads.where('status').anyOf('pending', 'uploading').toArray()).filter(
      ({ userId }) => userId === getCurrentUserId(),
    ),

  /** Null if the file is no longer on this device. */
  async getTaskFile(taskId: string): Promise<File | null> {
    const task = await db.videoUploads.get(taskId)
    const record = task && (await db.fileCache.get(task.fileCacheId))
    const bytes = record && (await fileStorageService.getFile(record.id))
    return bytes ? new File([bytes], record.fileName || 'video.mp4', { type: record.mimeType || bytes.type }) : null
  },

  markUploading: (taskId: string) => change(taskId, { status: 'uploading' }),
  updateProgress: (taskId: string, uploadProgress: number) => change(taskId, { uploadProgress }),
  fail: (taskId: string) => change(taskId, { status: 'failed' }),

  async complete(taskId: string): Promise<void> {
    const task = await db.videoUploads.get(taskId)
    if (!task) return
    await fileStorageService.deleteFile(task.fileCacheId).catch((failure: unknown) => {
      const details = { taskId, fileId: task.fileCacheId, error: String(failure) }
      appLogger.warn('[VideoUploadTask] 清理本地视频文件失败', details)
    })
    await db.videoUploads.delete(taskId)
  },
}
