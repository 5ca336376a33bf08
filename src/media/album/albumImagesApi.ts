import { apiClient } from '@/core/http/apiClient'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { pathSegment } from '@/core/http/pathSegment'
import { kept } from '@/core/http/writes'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { db, type OutboxItem } from '@/localdata/db'
import { inTime } from '@/localdata/inTime'
import { currentOutboxUserId, enqueueOfflineWrite } from '@/localdata/outbox/outbox'
import { changing, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { changeInCopies, takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'
import { forgetDriveItems } from '@/services/driveCache'
import { closeInPane } from '../private/closeInPane'
import { tellPrivacyChange } from '../private/privacyChanges'

/** One picture as the server lists it. */
export interface AlbumImage {
  id: string
  url: string
  thumbnailUrl?: string | null
  width?: number | null
  height?: number | null
  filename?: string | null
  mimeType?: string | null
  size?: number | null
  /** At the object store. */
  key?: string | null
  cameraMake?: string | null
  cameraModel?: string | null
  shotAt?: string | null
  /** When it was stored. */
  createdAt?: string | null
  locationName?: string | null
  aiDescription?: string | null
  latitude?: number | null
  longitude?: number | null
  livePhotoVideo?: { url?: string | null } | null
}

export interface AlbumImagePage {
  images: AlbumImage[]
  totalPages: number
  total: number
}

export interface AlbumImageEdit {
  locationName?: string
  /** Null when the photo has none. */
  shotAt?: Date | string | null
  latitude?: number | null
  longitude?: number | null
}

interface QueuedEdit {
  fileId: string
  data: AlbumImageEdit
}

/** As it waits. Older releases kept the fields in `data`. */
type WaitingEdit = AlbumImageEdit & Pick<QueuedEdit, 'fileId'> & Partial<Pick<QueuedEdit, 'data'>>

const ENTITY = 'album-image'
const editKey = (fileId: string): string => `${ENTITY}:${fileId}`

/** The pictures that the user has stored. */
export const albumImagesApi = {
  async listImages(page = 1, pageSize = 30): Promise<AlbumImagePage> {
    const answer = await apiClient.get<AlbumImagePage>('/images', { page, pageSize })
    return { ...answer, images: await withWaitingCorrections(answer.images) }
  },

  /** Corrects where and when a photo was taken. Without the server the correction waits on this device. */
  async updateImage(id: string, edit: AlbumImageEdit): Promise<Partial<AlbumImage>> {
    const data = { ...edit, ...(edit.shotAt && { shotAt: new Date(edit.shotAt).toISOString() }) }
    await Promise.all(['album', 'drive'].map((namespace) => changeInCopies(namespace, id, () => data)))
    // One that waits already would go out after this one and put the older values back.
    if (networkStatusMonitor.canRequest() && !(await hasWaitingEdit(id)))
      try {
        return await albumImagesApi.patchAlbumImage(id, data)
      } catch (failure) {
        if (!shouldUseLocalFallback(failure)) {
          recordsChanged('album', 'drive')
          throw failure
        }
      }
    await albumImagesApi.enqueueAlbumImageUpdate({ fileId: id, data })
    const { locationName = null, shotAt = null, latitude = null, longitude = null } = data
    return { id, locationName, aiDescription: null, shotAt: shotAt as string | null, latitude, longitude }
  },

  patchAlbumImage: async (id: string, data: AlbumImageEdit) =>
    changing(kept.patch<AlbumImage>(`/images/${pathSegment(id)}`, data), 'album', 'drive'),

  /** A later correction of the same photo joins the one that waits. */
  enqueueAlbumImageUpdate: ({ fileId, data }: QueuedEdit) =>
    enqueueOfflineWrite({
      entity: ENTITY,
      action: 'update',
      payload: { fileId, ...data },
      idempotencyKey: editKey(fileId),
      localId: fileId,
      mergePayload: 'shallow',
    }),
}

async function waitingEdits(): Promise<Map<string, AlbumImageEdit>> {
  const isWaiting = ({ entity, status }: OutboxItem) => entity === ENTITY && status !== 'dead'
  const items = await db.outbox.where('userId').equals(currentOutboxUserId()).and(isWaiting).toArray()
  return new Map(items.map(readEdit))
}

const hasWaitingEdit = async (fileId: string): Promise<boolean> => (await waitingEdits()).has(fileId)

function readEdit({ payload }: OutboxItem): [fileId: string, edit: AlbumImageEdit] {
  const { fileId, data, ...fields } = payload as WaitingEdit
  return [fileId, { ...data, ...fields }]
}

/** The photos as they will be when the server has heard of every correction. */
export async function withWaitingCorrections<Image extends { id: string }>(images: readonly Image[]): Promise<Image[]> {
  const edits = await inTime(waitingEdits())
  return images.map((image) => (edits?.has(image.id) ? { ...image, ...edits.get(image.id) } : image))
}

/** Sends a correction that waited. */
export async function sendAlbumImageEdit(item: OutboxItem): Promise<void> {
  await albumImagesApi.patchAlbumImage(...readEdit(item))
}

/**
 * Photos were deleted for good, and with them the messages that had nothing else. The others only lose the photo. There
 * is more room for files afterwards.
 */
export async function refreshAlbumAfterDelete(
  deletedMessageIds: readonly string[] = [],
  fileIds: readonly string[] = [],
): Promise<void> {
  if (deletedMessageIds.length) {
    window.dispatchEvent(new CustomEvent('messages-deleted', { detail: { ids: deletedMessageIds } }))
    await deleteLocalMessages(deletedMessageIds)
  }
  if (fileIds.length) tellPrivacyChange({ fileIds: [...fileIds], privacy: false, isDeleted: true })
  await takeOutOfLists(fileIds)
  recordsChanged('subscriptions')
}

/** The lists that were seen before open without a link too, only without these files. */
export async function takeOutOfLists(fileIds: readonly string[]): Promise<void> {
  closeInPane(fileIds)
  const lists = ['album', 'map'].map((namespace) => takeOutOfCopies(namespace, fileIds))
  await Promise.all([...lists, forgetDriveItems(fileIds)])
  recordsChanged('album', 'drive', 'map')
}

const deleteLocalMessages = (ids: readonly string[]): Promise<unknown> =>
  db.transaction('rw', db.noteMessages, () =>
    Promise.all([
      db.noteMessages.bulkDelete([...ids]),
      // One that was written here keeps the id of this device.
      db.noteMessages.where('serverId').anyOf(ids).delete(),
    ]),
  )
