import { appLogger } from '@/core/log/appLogger'
import { isLocalId } from '@/core/storage/localIds'
import { uploadImageFile } from '@/core/upload/uploadFileByKind'
import { db, type LocalDiary, type SyncQueueItem } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { mayBeOutdated, pushDeletion, requireServerId, resolveSyncedGoalId, SERVER_ONLY } from './pushRecord'

export async function pushDiary(item: SyncQueueItem): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(diaryRepository, item, (serverId) => DiariesApi.delete(serverId, SERVER_ONLY))
  const { clientId, ...row } = item.payload as unknown as LocalDiary
  const { content, location, latitude, longitude, mood, time, tags } = row
  const fields = {
    content,
    location,
    latitude,
    longitude,
    mood,
    time,
    tags,
    date: row.date.toISOString(),
    imageIds: await uploadLocalImages(row),
    relatedGoalIds: (await Promise.all((row.relatedGoalIds ?? []).map(resolveSyncedGoalId))).filter(
      (id): id is string => id !== undefined,
    ),
  }
  if (item.action === 'update') {
    const serverId = await requireServerId(diaryRepository, item, 'Diary not found or not synced')
    return finish(item, await DiariesApi.update(serverId, fields, SERVER_ONLY))
  }
  const created = await DiariesApi.create({ ...fields, clientId: clientId ?? item.entityId }, SERVER_ONLY)
  const isCurrent = created.content === content && !mayBeOutdated(item)
  await finish(item, isCurrent ? created : await DiariesApi.update(created.id, fields, SERVER_ONLY))
}

const finish = (item: SyncQueueItem, diary: DiaryEntry): Promise<void> =>
  diaryRepository.acceptPushed(item, diary.id, {
    updatedAt: new Date(diary.updatedAt),
    ...(diary.images && { images: diary.images }),
  })

/** The server's ids of a diary's photos, in their order; those of this device go up first. */
async function uploadLocalImages({ images }: LocalDiary): Promise<string[]> {
  const ids: string[] = []
  for (const { id } of images) {
    const serverId = isLocalId(id) ? await uploadOnce(id) : id
    if (serverId) ids.push(serverId)
  }
  return ids
}

async function uploadOnce(localId: string): Promise<string | undefined> {
  const known = await db.fileCache.get(localId)
  if (known?.cloudId) return known.cloudId
  const photo = await fileStorageService.getFile(localId)
  if (!photo) {
    appLogger.warn('[Sync] 日记本地图片缺失，跳过', { localId })
    return undefined
  }
  const { id, url } = await uploadImageFile(photo, photo.type === 'image/png' ? 'diary.png' : 'diary.webp')
  await fileStorageService.markSynced(localId, id, url)
  return id
}
