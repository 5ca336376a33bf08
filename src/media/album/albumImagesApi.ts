import { apiClient } from '@/core/http/apiClient'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { pathSegment } from '@/core/http/pathSegment'
import { queued } from '@/core/http/writes'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { db, type OutboxItem } from '@/localdata/db'
import { enqueueOfflineWrite, readWaiting } from '@/localdata/outbox/outbox'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { updateInCache, removeFromCache } from '@/localdata/queryCache/removeFromCache'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { forgetDriveItems } from '@/services/driveCache'
import { closeInPane } from '@/shell/pane/closeInPane'
import { announcePrivacyChange } from '../private/privacyChanges'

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
  /** Its key in the object store. */
  key?: string | null
  cameraMake?: string | null
  cameraModel?: string | null
  shotAt?: string | null
  /** When it was uploaded. */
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
  /** Null removes the date. */
  shotAt?: Date | string | null
  latitude?: number | null
  longitude?: number | null
}

interface QueuedEdit {
  fileId: string
  data: AlbumImageEdit
}

/** An edit as it is stored in the outbox. Older releases nested the fields in `data`. */
type WaitingEdit = AlbumImageEdit & Pick<QueuedEdit, 'fileId'> & Partial<Pick<QueuedEdit, 'data'>>

const ENTITY = 'album-image'
/** The kinds of cached lists that contain photos. */
const PHOTO_LISTS = ['album', 'drive', 'map']
const editKey = (fileId: string): string => `${ENTITY}:${fileId}`

/** The pictures that the user has stored. */
export const albumImagesApi = {
  async listImages(page = 1, pageSize = 30): Promise<AlbumImagePage> {
    const answer = await apiClient.get<AlbumImagePage>('/images', { page, pageSize })
    return { ...answer, images: await withPendingCorrections(answer.images) }
  },

  /** Corrects where and when a photo was taken. Offline, the correction is queued on this device. */
  async updateImage(id: string, edit: AlbumImageEdit): Promise<Partial<AlbumImage>> {
    const data = { ...edit, ...(edit.shotAt && { shotAt: new Date(edit.shotAt).toISOString() }) }
    await Promise.all(PHOTO_LISTS.map((namespace) => updateInCache(namespace, id, () => data)))
    // If an earlier correction is still queued, this one is queued too. Otherwise the earlier one would be sent later
    // and restore the older values.
    if (networkStatusMonitor.canRequest() && !(await hasWaitingEdit(id)))
      try {
        return await albumImagesApi.patchAlbumImage(id, data)
      } catch (failure) {
        if (!shouldUseLocalFallback(failure)) {
          recordsChanged(...PHOTO_LISTS)
          throw failure
        }
      }
    await albumImagesApi.enqueueAlbumImageUpdate({ fileId: id, data })
    const { locationName = null, shotAt = null, latitude = null, longitude = null } = data
    return { id, locationName, aiDescription: null, shotAt: shotAt as string | null, latitude, longitude }
  },

  patchAlbumImage: async (id: string, data: AlbumImageEdit) =>
    refreshAfter(queued.patch<AlbumImage>(`/images/${pathSegment(id)}`, data), ...PHOTO_LISTS),

  /** Queues a correction. If one is already queued for the same photo, the two are merged. */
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

const waitingEdits = async (): Promise<Map<string, AlbumImageEdit>> =>
  new Map((await readWaiting<WaitingEdit>(ENTITY)).map(readEdit))

const hasWaitingEdit = async (fileId: string): Promise<boolean> => (await waitingEdits()).has(fileId)

const readEdit = ({ fileId, data, ...fields }: WaitingEdit): [fileId: string, edit: AlbumImageEdit] => [
  fileId,
  { ...data, ...fields },
]

/** Applies queued corrections, which the server doesn't know yet, to photos from the server. */
export async function withPendingCorrections<Image extends { id: string }>(images: readonly Image[]): Promise<Image[]> {
  const edits = await withDatabaseTimeout(waitingEdits())
  return images.map((image) => (edits?.has(image.id) ? { ...image, ...edits.get(image.id) } : image))
}

export async function sendAlbumImageEdit({ payload }: OutboxItem): Promise<void> {
  await albumImagesApi.patchAlbumImage(...readEdit(payload as WaitingEdit))
}

/**
 * Updates the local data after photos were deleted for good. `deletedMessageIds` are the messages that were deleted
 * with them because they had no other content. Diaries are loaded again, because they may show the photos.
 */
export async function refreshAlbumAfterDelete(
  deletedMessageIds: readonly string[] = [],
  fileIds: readonly string[] = [],
): Promise<void> {
  if (deletedMessageIds.length) {
    window.dispatchEvent(new CustomEvent('messages-deleted', { detail: { ids: deletedMessageIds } }))
    await deleteLocalMessages(deletedMessageIds)
  }
  if (fileIds.length) announcePrivacyChange({ fileIds: [...fileIds], privacy: false, isDeleted: true })
  await removeFromCachedLists(fileIds)
  recordsChanged('diaries')
}

/** Removes files from the cached lists, so that they don't reappear offline. */
export async function removeFromCachedLists(fileIds: readonly string[]): Promise<void> {
  closeInPane(fileIds)
  const lists = ['album', 'map'].map((namespace) => removeFromCache(namespace, fileIds))
  await Promise.all([...lists, forgetDriveItems(fileIds)])
  recordsChanged(...PHOTO_LISTS)
}

const deleteLocalMessages = (ids: readonly string[]): Promise<unknown> =>
  db.transaction('rw', db.noteMessages, () =>
    Promise.all([
      db.noteMessages.bulkDelete([...ids]),
      // Messages that were written on this device are stored under a local id, so they are found by their `serverId`.
      db.noteMessages.where('serverId').anyOf(ids).delete(),
    ]),
  )
