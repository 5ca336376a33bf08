import { toast } from 'sonner'
import { forgetSentText } from '@/chat/engine/drafts/chatDrafts'
import { ApiError } from '@/core/http/ApiError'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { failureText, isAbortLikeError } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { runExclusive } from '@/core/storage/runExclusive'
import type { MediaUploadTask } from '@/localdata/db'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { removeIfDeletedWhileSending, wasDeletedWhileSending } from '@/services/deletedWhileSending'
import { JottingsApi } from '@/services/JottingsApi'
import { NotesApi } from '@/services/NotesApi'
import { resolveRecord } from '@/services/recordCalls'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { Jotting, JottingPlace } from '../list/jotting'
import type { JottingHost } from './JottingHost'
import type { Parcel, UploadedParcel } from './Parcel'
import { waitingJotting } from './waitingUploads'

export interface Delivery {
  /**
   * `waiting`: stored on this device and sent later by the upload queue. `refused`: the composer has to take the files
   * back.
   */
  state: 'arrived' | 'waiting' | 'refused'
  jotting?: Jotting
  failedIds?: readonly string[]
}

/**
 * Uploads files, each parcel as one jotting. This device keeps the files until the server has them, so that closing the
 * app loses nothing. The upload queue is locked meanwhile, so that nothing is sent twice.
 */
export async function deliverParcels(
  host: JottingHost,
  parcels: readonly Parcel[],
  { date, goalId }: JottingPlace,
): Promise<Delivery[]> {
  for (const { jotting } of parcels) host.list.showMessage(jotting, jotting.id)
  const deliveries: Delivery[] = []
  const goal = goalId ? await resolveRecord(goalRepository, goalId) : undefined
  const place = { date, goalId: goal?.id }
  // Stores all files before the first upload starts, so that closing the app doesn't lose them. Earlier uploads or the
  // compression of a video may take minutes.
  const kept: (MediaUploadTask[] | undefined)[] = []
  for (const parcel of parcels) kept.push(await keepFiles(parcel, place))
  if (kept[0]) forgetSentText(host.draftKey, parcels[0]!.jotting.content ?? '')
  // If the server doesn't have the goal yet, the jottings wait until the goal was sent.
  if (!networkService.getStatus() || goal?.isLocal) {
    for (const [at, { jotting }] of parcels.entries()) deliveries.push(await queueForLater(host, jotting.id, kept[at]))
    return deliveries
  }
  return runExclusive('media-uploads', async () => {
    for (const [at, parcel] of parcels.entries()) deliveries.push(await send(host, parcel, { place, tasks: kept[at] }))
    return deliveries
  })
}

async function queueForLater(host: JottingHost, id: string, tasks?: MediaUploadTask[]): Promise<Delivery> {
  if (wasDeletedWhileSending(id)) return discardDeleted(tasks)
  if (tasks) {
    mediaUploadQueue.release(tasks.map((task) => task.id))
    return showWaiting(host, id, tasks)
  }
  toast.error('离线保存失败，请检查存储空间后重试')
  host.list.removeMessage(id)
  return { state: 'refused' }
}

/** Stores the files on this device. Undefined if there is not enough space. */
async function keepFiles({ kept, jotting }: Parcel, place: JottingPlace): Promise<MediaUploadTask[] | undefined> {
  const tasks: MediaUploadTask[] = []
  try {
    for (const { type, files, context } of kept) {
      const id = tasks.length ? `${jotting.id}-${tasks.length}` : jotting.id
      tasks.push(await mediaUploadQueue.keep(type, files, { ...context, ...place }, id))
    }
    return tasks
  } catch (failure) {
    appLogger.error('[PersistentNotes] 离线媒体入队失败', { error: failureText(failure) })
    await drop(tasks)
    return undefined
  }
}

async function drop(tasks: readonly MediaUploadTask[] = []): Promise<void> {
  for (const task of tasks) await mediaUploadQueue.complete(task.id)
}

/**
 * Called when the user has deleted the jotting while it was being sent. Removes its stored files, which would otherwise
 * be uploaded at the next start.
 */
async function discardDeleted(tasks?: readonly MediaUploadTask[]): Promise<Delivery> {
  await drop(tasks)
  return { state: 'arrived' }
}

interface SendOptions {
  place: JottingPlace
  tasks?: MediaUploadTask[]
}

async function send(host: JottingHost, parcel: Parcel, { place, tasks }: SendOptions): Promise<Delivery> {
  const { list } = host
  const { id, content } = parcel.jotting
  // The user may have deleted the jotting while it waited for other uploads.
  if (wasDeletedWhileSending(id)) return discardDeleted(tasks)
  const clientId = tasks?.[0]?.id ?? generateUuid()
  list.updateMessage(id, { clientId })
  let isUploaded = false
  try {
    const uploaded = await parcel.upload(
      (patch) => list.updateMessage(id, patch),
      async (file, picked) => {
        const task = tasks?.[parcel.kept.findIndex(({ files }) => files[0] === picked)]
        if (task) await mediaUploadQueue.keepCompressed(task, [picked], [file])
      },
    )
    isUploaded = true
    for (const [at, fileIds] of (uploaded.fileIds ?? []).entries())
      if (tasks?.[at]) await mediaUploadQueue.noteUploaded(tasks[at].id, fileIds)
    if (!list.find(id)) return await discardDeleted(tasks)
    const jotting = await create({ parcel, uploaded, clientId, place })
    await drop(tasks)
    if (await removeIfDeletedWhileSending(id, () => JottingsApi.delete(jotting.id))) return { state: 'arrived' }
    list.showMessage(jotting, id)
    host.reportSaved(jotting)
    if (uploaded.failedIds?.length) toast.error('部分图片/视频上传失败，已放回待发送列表')
    return { state: 'arrived', jotting, failedIds: uploaded.failedIds }
  } catch (failure) {
    if (wasDeletedWhileSending(id)) return discardDeleted(tasks)
    // If the session has expired, the jotting is sent after the next sign-in: its text can't go back to the composer,
    // because drafts are stored for the signed-in user.
    const hasSessionExpired = failure instanceof ApiError && failure.status === 401
    if (tasks && (hasSessionExpired || (parcel.isQueued ?? shouldUseLocalFallback)(failure)))
      return queueForLater(host, id, tasks)
    await drop(tasks)
    list.removeMessage(id)
    if (!isAbortLikeError(failure)) {
      appLogger.error('[PersistentNotes] 随记发送失败', { error: failureText(failure), length: content?.length })
      toast.error(parcel.refusal(failure, isUploaded))
    }
    return { state: 'refused' }
  }
}

interface Creation {
  parcel: Parcel
  uploaded: UploadedParcel
  clientId: string
  place: JottingPlace
}

async function create({ parcel, uploaded, clientId, place }: Creation): Promise<Jotting> {
  // The time of writing is sent along, because a long upload may end on the next day.
  const { content, createdAt: timestamp } = parcel.jotting
  const saved = await NotesApi.createNote({ clientId, content, timestamp, ...place, ...uploaded.note })
  return { ...parcel.jotting, ...uploaded.shown, ...(saved as object), id: saved.id, clientId, sending: false }
}

/** Lists one jotting for each queued upload, because the upload queue will send each as a jotting of its own. */
async function showWaiting(
  { list, reportSaved }: JottingHost,
  id: string,
  tasks: MediaUploadTask[],
): Promise<Delivery> {
  for (const task of tasks) list.showMessage(await waitingJotting(task), task.localMessageId ?? id)
  reportSaved({ id: tasks[0]!.id })
  return { state: 'waiting' }
}
