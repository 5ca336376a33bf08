import { mergeTexts } from '@/core/text/mergeTexts'
import type { SyncFields, SyncQueueItem } from '@/localdata/db'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'

interface Text extends SyncFields {
  content?: string
}

/**
 * Merges an edited text with the latest changes of other devices, which would otherwise be overwritten. `readNow` loads
 * the server's text.
 */
export async function mergeContent<Row extends Text>(
  repository: SyncedRepository<Row>,
  item: SyncQueueItem<Row>,
  readNow: () => Promise<string>,
): Promise<string> {
  const states = [...(item.sentBefore ?? []), item.payload].map(({ content = '' }) => content)
  // Reads `contentBefore` from the database, because the one in `item.payload` may be outdated: the response to an
  // earlier change only updates the database.
  const row: (Row & { contentBefore?: string }) | undefined = await repository.locate(item.entityId)
  let before = row?.contentBefore
  if (before === undefined) return states[states.length - 1]!
  let now = await readNow()
  // The server may or may not have received the texts in `sentBefore`. Merging them one by one is right in both cases.
  for (const own of states) {
    now = mergeTexts(before, now, own)
    before = own
  }
  return now
}
