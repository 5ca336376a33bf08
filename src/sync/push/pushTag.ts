import { db, type LocalTag, type SyncQueueItem } from '@/localdata/db'
import { TagRepository, toLocalTag } from '@/localdata/repositories/TagRepository'
import { TagsApi } from '@/services/TagsApi'
import { storePushResponse, pickChanged, pushDeletion, requireServerId } from './pushRecord'

export const tagRepository = new TagRepository(db.tags, 'tag', 'tags')

export async function pushTag(item: SyncQueueItem<LocalTag>): Promise<void> {
  if (item.action === 'delete') return pushDeletion(tagRepository, item, TagsApi.delete)
  const { name, color, clientId = item.entityId } = item.payload
  const tag =
    item.action === 'create'
      ? await TagsApi.create({ name, color, clientId })
      : await TagsApi.update(
          await requireServerId(tagRepository, item, 'Tag not found or not synced'),
          pickChanged(item, { name, color }),
        )
  return storePushResponse(tagRepository, item, tag, toLocalTag)
}
