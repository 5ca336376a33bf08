import { isRefusal } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { isLocalId } from '@/core/storage/localIds'
import { mergeTexts } from '@/core/text/mergeTexts'
import { uploadImageFile } from '@/core/upload/uploadFileByKind'
import { db, type LocalDiary, type LocalDiaryImage, type SyncQueueItem } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { DIARY_FIELDS, diaryRepository, toLocalDiary, type EditedDiary } from '@/localdata/repositories/diaryRepository'
import { fieldsBy } from '@/localdata/repositories/fieldsBy'
import { pickFields } from '@/localdata/repositories/mergeServerRow'
import { RecordQueue } from '@/localdata/repositories/RecordQueue'
import { DiariesApi } from '@/services/DiariesApi'
import { storePushResponse, isChanged, pickChanged, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'
import { resolveSyncedGoalId } from './resolveSyncedGoalId'

export async function pushDiary(item: SyncQueueItem<LocalDiary>): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(diaryRepository, item, (serverId) => DiariesApi.delete(serverId, SERVER_ONLY))
  const row = item.payload
  const fields = { ...pickFields(row, fieldsBy(DIARY_FIELDS, 'written')), date: row.date.toISOString() }
  const photos = isChanged(item, 'images') ? await uploadLocalImages(row) : undefined
  const named = {
    ...(photos && { imageIds: photos.ids }),
    ...(isChanged(item, 'relatedGoalIds') && { relatedGoalIds: await resolveGoalIds(row) }),
  }
  if (item.action === 'create') {
    const clientId = row.clientId ?? item.entityId
    const diary = await DiariesApi.create({ ...fields, ...named, clientId }, SERVER_ONLY)
    if (photos?.refusal) await queuePhotos(item)
    return storePushResponse(diaryRepository, withSentPhotos(item, photos?.ids), diary, toLocalDiary)
  }
  const serverId = await requireServerId(diaryRepository, item, 'Diary not found or not synced')
  const changes = { ...pickChanged(item, fields), ...named }
  if (isChanged(item, 'content')) changes.content = await mergeTextWithServer(item, serverId)
  if (photos) changes.imageIds = await mergePhotosWithServer(item, serverId, photos.ids)
  const diary = await DiariesApi.update(serverId, changes, SERVER_ONLY)
  if (photos?.refusal) {
    if (item.changed?.join() === 'images') throw photos.refusal
    await queuePhotos(item)
  }
  return storePushResponse(diaryRepository, withSentPhotos(item, photos?.ids), diary, toLocalDiary)
}

/** Merges the text with the latest changes of other devices, which would otherwise be overwritten. */
async function mergeTextWithServer(item: SyncQueueItem<LocalDiary>, serverId: string): Promise<string> {
  const states = [...(item.sentBefore ?? []), item.payload].map((each) => each.content)
  // Reads `contentBefore` from the database, because the one in `item.payload` may be outdated: the response to an
  // earlier change only updates the database.
  const diary: EditedDiary | undefined = await diaryRepository.locate(item.entityId)
  let before = diary?.contentBefore
  if (before === undefined) return states[states.length - 1]!
  let { content: now } = await DiariesApi.getStored(serverId)
  // The server may or may not have received the texts in `sentBefore`. Merging them one by one is right in both cases.
  for (const own of states) {
    now = mergeTexts(before, now, own)
    before = own
  }
  return now
}

/** Merges the list of photos with the latest changes of other devices. All ids are server ids. */
async function mergePhotosWithServer(
  item: SyncQueueItem<LocalDiary>,
  serverId: string,
  own: string[],
): Promise<string[]> {
  const diary: EditedDiary | undefined = await diaryRepository.locate(item.entityId)
  if (!diary?.imagesBefore) return own
  const { images } = await DiariesApi.getStored(serverId)
  let now = (images ?? []).map(({ id }) => id)
  let before = await findSentIds(diary.imagesBefore)
  const sent = await Promise.all((item.sentBefore ?? []).map((each) => findSentIds(each.images)))
  for (const state of [...sent, own]) {
    now = mergePhotos(before, now, state)
    before = state
  }
  return now
}

function mergePhotos(before: string[], now: string[], own: string[]): string[] {
  // If no other device has changed the photos, this device's list is sent as it is, and its order is kept, too.
  if (before.join() === now.join()) return own
  const added = own.filter((id) => !before.includes(id) && !now.includes(id))
  return [...now.filter((id) => own.includes(id) || !before.includes(id)), ...added]
}

async function findSentIds(images: readonly LocalDiaryImage[]): Promise<string[]> {
  const ids = images.map(async ({ id }) => (isLocalId(id) ? (await db.fileCache.get(id))?.cloudId : id))
  return (await Promise.all(ids)).filter((id) => id !== undefined)
}

/** The item without the photos that the server has refused. */
const withSentPhotos = (item: SyncQueueItem<LocalDiary>, ids?: readonly string[]): SyncQueueItem<LocalDiary> =>
  ids ? { ...item, payload: { ...item.payload, images: ids.map((id) => ({ id, url: '' })) } } : item

async function resolveGoalIds({ relatedGoalIds = [] }: LocalDiary): Promise<string[]> {
  const ids = await Promise.all(relatedGoalIds.map(resolveSyncedGoalId))
  return ids.filter((id) => id !== undefined)
}

/**
 * Uploads a diary's new photos, and returns the server ids of all its photos in order. A photo that the server refuses
 * is left out, so that it doesn't block the text and the other photos.
 */
async function uploadLocalImages({ images }: LocalDiary): Promise<{ ids: string[]; refusal?: unknown }> {
  const ids: string[] = []
  let refusal: unknown
  for (const { id } of images)
    try {
      const serverId = isLocalId(id) ? await uploadOnce(id) : id
      if (serverId) ids.push(serverId)
    } catch (failure) {
      if (!isRefusal(failure)) throw failure
      refusal = failure
    }
  return { ids, refusal }
}

/** Called when the server has refused a photo, but accepted the text. So only the photos are queued again. */
const queuePhotos = ({ entityType, entityId, payload }: SyncQueueItem<LocalDiary>): Promise<void> =>
  new RecordQueue(entityType).add(entityId, 'update', payload, { changed: ['images'] })

async function uploadOnce(localId: string): Promise<string | undefined> {
  const known = await db.fileCache.get(localId)
  if (known?.cloudId) return known.cloudId
  const photo = await fileStorageService.getFile(localId)
  if (!photo) {
    appLogger.warn('[Sync] 日记本地图片缺失，跳过', { localId })
    return undefined
  }
  const name = photo.type === 'image/png' ? 'diary.png' : 'diary.webp'
  const { id, url } = await uploadImageFile(photo, name, localId)
  await fileStorageService.markSynced(localId, id, url)
  return id
}
