import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import type { Asked } from './Tool.ts'

/** The record that the same request has created before. */
export const findMade = <T extends object>(table: RecordTable<T>, { userId, clientId }: Asked) =>
  clientId ? table.all(userId).find((record) => (record as { clientId?: unknown }).clientId === clientId) : undefined

/**
 * Creates a record with the fields in `told`; `complete` returns the other ones. If the request was repeated or edited,
 * the record that it has created before is changed instead.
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
