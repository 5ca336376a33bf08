import { isNotFound } from '@/core/http/ApiError'
import { classifyError } from '@/core/http/classifyError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { generateLocalId } from '@/core/storage/localIds'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'
import { extractExifMetadata, type ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { uploadFileByKind } from '@/core/upload/uploadFileByKind'
import { getCurrentUserId } from '@/localdata/currentUser'
import { db, filesOfUpload, type MediaUploadTask } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { removeIfDeletedWhileSending } from '../deletedWhileSending'
import { JottingsApi } from '../JottingsApi'
import { NotesApi } from '../NotesApi'
import { prepareMediaFiles } from './prepareMediaFiles'

type MediaType = MediaUploadTask['type']
export type MediaContext = MediaUploadTask['payload'] & { photos?: readonly PhotoParts[] }

/** The parts of a photo besides the image itself. */
interface PhotoParts {
  exif?: ExifMetadata
  /** The video of a live photo. */
  videoFile?: File
}

/** Fired when jottings were uploaded: their local placeholder messages can be removed. */
export const MEDIA_UPLOAD_FLUSHED_EVENT = 'media-upload-flushed'
export interface MediaUploadFlushed {
  localMessageIds: string[]
}

/**
 * Fired when the queue stops sending some jottings, because the server has refused them several times. They stay on this
 * device, and `retryFailed` sends them again.
 */
export const MEDIA_UPLOAD_FAILED_EVENT = 'media-upload-failed'
export interface MediaUploadFailed {
  taskIds: string[]
  localMessageIds: string[]
  /** Why the first of these jottings was refused. */
  message: string
}

const MAX_REFUSALS = 5
/** The pauses between attempts grow, because each attempt may upload large files again. */
const FIRST_PAUSE_MS = 60_000
const MAX_PAUSE_MS = 30 * 60_000

/** Stores photos, recordings and files of jottings that were written offline, and uploads them later in order. */
export class MediaUploadQueue {
  private isStarted = false
  private running: Promise<void> | undefined
  private isAskedAgain = false
  private nextPass: ReturnType<typeof setTimeout> | undefined
  private pause = FIRST_PAUSE_MS
  /** Tasks that a page uploads itself: the queue skips them. */
  private readonly claimed = new ItemLocks('velmorine:media-upload:')

  start(): void {
    if (this.isStarted) return
    this.isStarted = true
    networkService.addListener(({ connected }) => {
      if (connected) void this.flush()
    })
    // After the sync, a goal that was created offline has its server id, so its jottings can be sent.
    useSyncStatusStore.subscribe(({ pendingCount }, before) => {
      if (!pendingCount && before.pendingCount) void this.flush()
    })
    void this.flush()
  }

  /** Stores files that a page uploads itself. The queue skips them until `release` is called. */
  async keep(
    type: MediaType,
    files: readonly File[],
    context: MediaContext,
    localMessageId?: string,
  ): Promise<MediaUploadTask> {
    const userId = getCurrentUserId()
    if (!userId) throw new Error('请先登录')
    const { photos: known, ...payload } = context
    const photos = type === 'image' ? await readPhotoParts(files, known) : []
    const fileCacheIds: string[] = []
    const now = new Date()
    const task: MediaUploadTask = {
      id: generateLocalId(),
      userId,
      fileCacheIds,
      fileNames: files.map(({ name }) => name ?? ''),
      type,
      status: 'pending',
      source: 'daily_note',
      payload,
      localMessageId,
      retryCount: 0,
      createdAt: now,
      updatedAt: now,
    }
    try {
      for (const file of files) fileCacheIds.push((await fileStorageService.saveFile(file, type)).id)
      for (const { exif, videoFile } of photos) {
        const kept = videoFile && (await fileStorageService.saveFile(videoFile, 'video'))
        ;(task.photos ??= []).push({ exif, videoCacheId: kept?.id })
      }
      this.claimed.begin(task.id)
      await db.mediaUploads.add(task)
    } catch (failure) {
      this.claimed.end(task.id)
      await deleteFiles(filesOfUpload(task).flat())
      throw failure
    }
    appLogger.info('[MediaUpload] 媒体已入队，待联网补发', { taskId: task.id, type, files: files.length })
    return task
  }

  /** The waiting tasks of the current user, oldest first. */
  async getPending(): Promise<MediaUploadTask[]> {
    const waiting = await db.mediaUploads.where('status').anyOf('pending', 'uploading').toArray()
    return waiting.filter(isOwn).sort((a, b) => a.createdAt.getTime() - b.createdAt.getTime() || (a.id < b.id ? -1 : 1))
  }

  /** Compresses and sends all waiting tasks, including those that are added meanwhile. Offline, it only compresses. */
  async flush(): Promise<void> {
    if (!getCurrentUserId()) return
    if (this.running) this.isAskedAgain = true
    this.running ??= this.run().finally(() => {
      this.running = undefined
    })
    await this.running
  }

  async retryFailed(taskIds: readonly string[]): Promise<void> {
    await db.mediaUploads
      .where('id')
      .anyOf(taskIds)
      .filter((task) => isOwn(task) && task.status === 'failed')
      .modify({ status: 'pending', retryCount: 0, updatedAt: new Date() })
    await this.flush()
  }

  /**
   * Stores the compressed copies of a task's files, so that they are not compressed again if the app is closed during
   * the upload. The originals stay until the upload is finished, because the list of jottings shows them.
   */
  async keepCompressed(task: MediaUploadTask, originals: readonly File[], files: readonly File[]): Promise<void> {
    // If the compression has failed, for example because the device was busy, the next attempt repeats it.
    if (files.every((file, at) => file === originals[at])) return
    const compressedIds: string[] = []
    try {
      for (const [at, file] of files.entries())
        compressedIds.push(
          file === originals[at] ? task.fileCacheIds[at]! : (await fileStorageService.saveFile(file, task.type)).id,
        )
      // Updates nothing if the user has deleted the jotting meanwhile.
      if (await db.mediaUploads.update(task.id, { compressedIds, fileNames: files.map(({ name }) => name) })) return
    } catch (failure) {
      appLogger.warn('[MediaUpload] 压缩后的文件未能保存，保留原文件', { error: failureText(failure) })
    }
    await deleteFiles(compressedIds.filter((id) => !task.fileCacheIds.includes(id)))
  }

  release(taskIds: readonly string[]): void {
    taskIds.forEach((id) => this.claimed.end(id))
    void this.flush()
  }

  /**
   * Returns the tasks that this window lists as jottings. Tasks that another window is sending are left out: if the
   * user deleted such a jotting here, the other window would still send it. If several files are uploaded as one
   * jotting, only the task of the first file is listed.
   */
  async listed(tasks: readonly MediaUploadTask[]): Promise<MediaUploadTask[]> {
    const abandoned = await this.claimed.abandoned(tasks, ({ id }) => id)
    const isFirst = (task: MediaUploadTask) => !tasks.some(({ localMessageId }) => this.belongsTo(task, localMessageId))
    return tasks.filter((task) => abandoned.includes(task) || (this.claimed.isHere(task.id) && isFirst(task)))
  }

  /**
   * Whether a task belongs to the same jotting as the task whose `localMessageId` is `firstId`. This is only true while a
   * page uploads them together: the queue sends each task as a separate jotting.
   */
  private belongsTo = ({ id, localMessageId }: MediaUploadTask, firstId?: string): boolean =>
    this.claimed.isHere(id) && Boolean(localMessageId?.startsWith(`${firstId}-`))

  /** Called when the user deletes a jotting that isn't sent yet. */
  async discard(localMessageId: string): Promise<void> {
    const tasks = await db.mediaUploads
      .filter((task) => isOwn(task) && (task.localMessageId === localMessageId || this.belongsTo(task, localMessageId)))
      .toArray()
    for (const task of tasks) await this.complete(task.id)
  }

  /** Remembers files that are uploaded before their jotting is created: uploading them again would duplicate them. */
  noteUploaded = (taskId: string, fileIds: readonly string[]): Promise<unknown> =>
    db.mediaUploads.update(taskId, { uploadedIds: [...fileIds] }).catch((failure: unknown) => {
      appLogger.warn('[MediaUpload] 记录已上传文件失败', { taskId, error: String(failure) })
    })

  async complete(taskId: string): Promise<void> {
    this.claimed.end(taskId)
    const task = await db.mediaUploads.get(taskId)
    if (!task) return
    // The task is deleted before its files. Otherwise, if the app was closed in between, the queue would look for files
    // that no longer exist.
    await db.mediaUploads.delete(taskId)
    await deleteFiles(filesOfUpload(task).flat())
  }

  private async run(): Promise<void> {
    clearTimeout(this.nextPass)
    do {
      this.isAskedAgain = false
      try {
        // Only one tab at a time sends, because two would create each jotting twice.
        await runExclusive('media-uploads', () => this.sendPending())
      } catch (failure) {
        appLogger.error('[MediaUpload] 补发中断', { error: String(failure) })
      }
    } while (this.isAskedAgain)
    await this.planNextPass()
  }

  /** Tries again later, because no event tells when a server error is over. */
  private async planNextPass(): Promise<void> {
    const waiting = await this.getPending().catch(() => [])
    // When the connection is back, `start` calls `flush`.
    if (!waiting.length || !networkService.getStatus()) {
      this.pause = FIRST_PAUSE_MS
      return
    }
    this.nextPass = setTimeout(() => void this.flush(), this.pause)
    this.pause = Math.min(2 * this.pause, MAX_PAUSE_MS)
  }

  private async sendPending(): Promise<void> {
    const arrived: string[] = []
    const refused: { task: MediaUploadTask; message: string }[] = []
    try {
      for (const task of await this.claimed.abandoned(await this.getPending(), ({ id }) => id)) {
        if (!isOwn(task)) break
        try {
          const compressed = await this.compress(task)
          if (!compressed || !networkService.getStatus() || !(await this.uploadTask(compressed))) continue
          await this.complete(task.id)
          if (task.localMessageId) arrived.push(task.localMessageId)
        } catch (failure) {
          const message = messageOf(failure, '上传失败')
          const error = failureText(failure)
          appLogger.warn('[MediaUpload] 任务上传失败', { taskId: task.id, type: task.type, error })
          const retryCount = task.retryCount + (isRefusal(failure) ? 1 : 0)
          const status = retryCount >= MAX_REFUSALS ? 'failed' : 'pending'
          await db.mediaUploads.update(task.id, {
            status,
            retryCount,
            lastError: message,
            updatedAt: new Date(),
            // One of the uploaded files was deleted on the server, so all are uploaded again.
            ...(isNotFound(failure) && { uploadedIds: [] }),
          })
          if (status === 'failed') refused.push({ task, message })
        }
      }
    } finally {
      if (arrived.length) tell<MediaUploadFlushed>(MEDIA_UPLOAD_FLUSHED_EVENT, { localMessageIds: arrived })
      if (refused[0])
        tell<MediaUploadFailed>(MEDIA_UPLOAD_FAILED_EVENT, {
          taskIds: refused.map(({ task }) => task.id),
          localMessageIds: refused.flatMap(({ task }) => task.localMessageId ?? []),
          message: refused[0].message,
        })
    }
  }

  /**
   * Compresses the photos or the video of a task if this was not done before. Returns undefined if the task can't be
   * sent now: the user has deleted the jotting meanwhile, or the page is hidden and the video isn't compressed yet. In
   * a hidden page the compression would pause until the user returns, and block the uploads of all tabs.
   */
  private async compress(task: MediaUploadTask): Promise<MediaUploadTask | undefined> {
    const { id, type, fileCacheIds, compressedIds, uploadedIds = [] } = task
    if (type === 'audio' || type === 'file' || compressedIds || uploadedIds.length === fileCacheIds.length) return task
    if (type === 'video' && document.hidden) return undefined
    const originals = await Promise.all(fileCacheIds.map((_, at) => readFile(task, at)))
    await this.keepCompressed(task, originals, await prepareMediaFiles(type, originals))
    return db.mediaUploads.get(id)
  }

  /** False if the user signed out or deleted the jotting during the upload, or if its goal isn't on the server yet. */
  private async uploadTask(task: MediaUploadTask): Promise<boolean> {
    const { id, type, payload } = task
    const goal = payload.goalId ? await goalRepository.getSyncInfo(payload.goalId) : undefined
    if (goal?.hasCreation && !goal.serverId) return false
    await db.mediaUploads.update(id, { status: 'uploading', updatedAt: new Date() })
    const fileIds = [...(task.uploadedIds ?? [])]
    for (const [index, fileId] of task.fileCacheIds.entries()) {
      if (fileIds[index]) continue
      const file = await readFile(task, index)
      if (!isOwn(task)) return false
      const { exif, videoCacheId } = task.photos?.[index] ?? {}
      const upload = await uploadFileByKind(file, type, {
        fileName: file.name,
        duration: payload.duration,
        purpose: type === 'audio' && !payload.isAudioFile ? 'recording' : undefined,
        exif,
        video: videoCacheId ? await fileStorageService.getFile(videoCacheId) : undefined,
        // If the same `requestId` is sent again, the server returns the file that it has already stored. If the server
        // refused the jotting, that file may have been deleted, so the increased `retryCount` makes a new `requestId`.
        requestId: `${fileId}_${task.retryCount}`,
      })
      fileIds.push(upload.id)
      // Saved after each file, so that this one isn't uploaded again if the app is closed during the next one.
      await db.mediaUploads.update(id, { uploadedIds: fileIds })
    }
    if (!isOwn(task) || !(await db.mediaUploads.get(id))) return false
    const note = await NotesApi.createNote({ ...toNote(task, fileIds), goalId: goal?.serverId })
    return !(await removeIfDeletedWhileSending(task.localMessageId, () => JottingsApi.delete(note.id)))
  }
}

export const mediaUploadQueue = new MediaUploadQueue()

/** Whether the server refuses the jotting itself. Network errors, server errors and expired sessions don't count. */
const isRefusal = (failure: unknown): boolean => ['business', 'forbidden'].includes(classifyError(failure))

const isOwn = ({ userId }: MediaUploadTask): boolean => userId === getCurrentUserId()

/** The task's id is the `clientId`, so that a repeated request creates no second jotting. */
function toNote({ id, type, payload, fileNames, createdAt }: MediaUploadTask, fileIds: string[]): object {
  const { content, date, duration, voiceDuration, isAudioFile } = payload
  const [fileId] = fileIds
  const media = {
    image: { hasImage: true, imageFileIds: fileIds },
    audio: { hasVoice: true, audioFileId: fileId, duration, voiceDuration, ...(isAudioFile && { isAudioFile }) },
    video: { hasVideo: true, videoFileId: fileId, content: content || fileNames[0] },
    file: { hasFile: true, fileId },
  }
  return { clientId: id, timestamp: createdAt.toISOString(), content, date, ...media[type] }
}

/** Returns the compressed copy of a task's file if there is one, otherwise the original. */
async function readFile({ fileCacheIds, compressedIds, fileNames }: MediaUploadTask, at: number): Promise<File> {
  const id = (compressedIds ?? fileCacheIds)[at]!
  const record = await db.fileCache.get(id)
  const bytes = await fileStorageService.getFile(id)
  if (!record || !bytes) throw new Error('本地媒体文件已丢失')
  return new File([bytes], fileNames[at] || record.fileName, { type: bytes.type })
}

/** Must run before the photos are compressed, because that removes their EXIF data. */
const readPhotoParts = (files: readonly File[], known: readonly PhotoParts[] = []): Promise<PhotoParts[]> =>
  Promise.all(
    files.map(async (file, at) => ({ ...known[at], exif: known[at]?.exif ?? (await extractExifMetadata(file)) })),
  )

async function deleteFiles(ids: readonly string[]): Promise<void> {
  for (const fileId of ids)
    await fileStorageService.deleteFile(fileId).catch((failure: unknown) => {
      appLogger.warn('[MediaUpload] 清理本地媒体文件失败', { fileId, error: String(failure) })
    })
}

function tell<Detail>(event: string, detail: Detail): void {
  window.dispatchEvent(new CustomEvent(event, { detail }))
}
