import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import type { Asked } from './Tool.ts'

/** What the same wish has made before. */
export const findMade = <T extends object>(table: RecordTable<T>, { userId, clientId }: Asked) =>
  clientId ? table.all(userId).find((record) => (record as { clientId?: unknown }).clientId === clientId) : undefined

/**
 * Makes a record of what was asked for; `complete` gives it the rest of its fields. A wish that is asked again, or put
 * right, changes the record that it has made.
 */
export function keepOnce<T extends object>(
  table: RecordTable<T>,
  asked: Asked,
  told: Partial<T>,
  complete: () => T,
): T & Stored {
  const { userId, clientId } = asked
  const known = findMade(table, asked)
  return known
    ? table.update(known, told)
    : table.insert(userId, { ...complete(), ...told, ...(clientId && { clientId }) })
}
