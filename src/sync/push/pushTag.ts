import { db, type LocalTag, type SyncQueueItem } from '@/localdata/db'
import { TagRepository } from '@/localdata/repositories/TagRepository'
import { TagsApi } from '@/services/TagsApi'
import { pushDeletion, requireServerId } from './pushRecord'

export const tagRepository = new TagRepository(db.tags, 'tag')

export async function pushTag(item: SyncQueueItem): Promise<void> {
  if (item.action === 'delete') return pushDeletion(tagRepository, item, TagsApi.delete)
  const { name, color } = item.payload as unknown as LocalTag
  const tag =
    item.action === 'create'
      ? await TagsApi.create({ name, color })
      : await TagsApi.update(await requireServerId(tagRepository, item, 'Tag not found or not synced'), { name, color })
  await tagRepository.acceptPushed(item, tag.id, { updatedAt: new Date(tag.updatedAt) })
}
