import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import type { Asked } from './Tool.ts'

/**
 * Makes a record of what was asked for; `complete` gives it the rest of its fields. A wish that is asked again, or put
 * right, changes the record that it has made.
 */
export function keepOnce<T extends object>(
  table: RecordTable<T>,
  { userId, clientId }: Asked,
  told: Partial<T>,
  complete: () => T,
): T & Stored {
  const isSame = (record: object) => (record as { clientId?: unknown }).clientId === clientId
  const known = clientId && table.all(userId).find(isSame)
  return known
    ? table.update(known, told)
    : table.insert(userId, { ...complete(), ...told, ...(clientId && { clientId }) })
}
