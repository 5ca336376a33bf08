/*
 * Keeps the user's tags on this device, looks them up by name or usage, and matches them with the
 * server's tags. Lookups load the user's rows through `listOfUser`, which omits queued deletions,
 * and then filter or sort in memory. Edits run inside `change`, so what they read and what they
 * write, queue entries included, belong to one transaction. Records from the server pass through
 * `toLocalTag` and are matched to rows in `recognize`.
 */
import type { LocalTag } from '../db'
import type { NewRow } from './LocalRepository'
import type { ServerRow } from './mergeServerRow'
import { SyncedRepository, type ServerRecord } from './SyncedRepository'

/** A tag as the server sends it. */
export interface ServerTag {
  id: string
  clientId?: string
  name: string
  color?: string | null
  usageCount?: number
  isSystem?: boolean
  createdAt: string
  updatedAt: string
}

const mostUsedFirst = (one: LocalTag, other: LocalTag): number => other.usageCount - one.usageCount

export class TagRepository extends SyncedRepository<LocalTag> {
  /**
   * A tag keeps its `id` after the push, and `linkToServer` only fills in `serverId`. References
   * to the local id therefore stay valid.
   */
  protected override readonly movesToServerId = false

  getByUserId = async (userId: string): Promise<LocalTag[]> => (await this.listOfUser(userId)).sort(mostUsedFirst)

  getByName = async (userId: string, name: string): Promise<LocalTag | undefined> =>
    (await this.listOfUser(userId)).find((tag) => tag.name.toLowerCase() === name.toLowerCase())

  getPopular = async (userId: string, count = 10): Promise<LocalTag[]> =>
    (await this.getByUserId(userId)).slice(0, count)

  /**
   * An empty text matches every tag.
   */
  search = async (userId: string, text: string): Promise<LocalTag[]> =>
    (await this.getByUserId(userId)).filter((tag) => tag.name.toLowerCase().includes(text.toLowerCase()))

  /** Returns the existing tag if there is one with this name. Upper and lower case don't matter. */
  async create(fields: { name: string; color?: string; isSystem?: boolean }): Promise<LocalTag> {
    const userId = this.requireUserId()
    // The lookup and the insertion share a transaction, so two simultaneous calls can't both miss
    // the name and add it twice.
    return this.change(
      async () =>
        (await this.getByName(userId, fields.name)) ??
        this.createLocal({ isSystem: false, ...fields, userId, usageCount: 0 }),
    )
  }

  update = (id: string, changes: Partial<NewRow<LocalTag>>) => this.updateLocal(id, changes)

  incrementUsage = (id: string) => this.countUsage(id, 1)
  decrementUsage = (id: string) => this.countUsage(id, -1)

  private countUsage(id: string, by: number): Promise<LocalTag | undefined> {
    return this.change(async () => {
      const tag = await this.find(id)
      // The count stops at 0: decrementing 0 gives max(0, -1) = 0, which `updateLocal` treats as
      // no change.
      return tag && this.updateLocal(id, { usageCount: Math.max(0, tag.usageCount + by) })
    })
  }

  /** Deletes the source tag and adds its usage count to the target tag. */
  merge(sourceId: string, targetId: string): Promise<void> {
    return this.change(async () => {
      const source = await this.find(sourceId)
      const target = await this.find(targetId)
      // Compares the ids of the found rows, because a local id and a server id may denote the same
      // tag, which would otherwise be deleted.
      if (!source || !target || source.id === target.id) return
      await this.delete(source.id)
      await this.updateLocal(target.id, { usageCount: target.usageCount + source.usageCount })
    })
  }

  /** If the server has a tag with the same name as a new tag of this device, both are treated as one tag. */
  protected override async recognize(records: readonly ServerTagName[]) {
    const known = await super.recognize(records)
    const userId = this.getUserId()
    const unknown = records.filter(({ id }) => !known.has(id))
    if (!userId || !unknown.length) return known
    const unlinked = (await this.listOfUser(userId)).filter((tag) => !tag.serverId)
    for (const { id, name } of unknown) {
      // A record without a name matches nothing.
      const twin = unlinked.find((tag) => tag.name.toLowerCase() === name?.toLowerCase())
      // Linking also drops the queued creation, so the tag isn't sent as a second one. This
      // writes, so callers need a `change` transaction.
      if (twin) known.set(id, await this.linkToServer(twin, id))
    }
    return known
  }
}

interface ServerTagName extends ServerRecord {
  name?: string
}

export const toLocalTag = (tag: ServerTag, userId: string): ServerRow<LocalTag> => ({
  id: tag.id,
  ...(tag.clientId && { clientId: tag.clientId }),
  userId,
  name: tag.name,
  color: tag.color,
  usageCount: tag.usageCount ?? 0,
  isSystem: tag.isSystem ?? false,
  createdAt: new Date(tag.createdAt),
  updatedAt: new Date(tag.updatedAt),
})
