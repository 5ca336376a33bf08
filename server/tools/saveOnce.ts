import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import type { ToolContext } from './Tool.ts'

/** The record that the same request has created before. */
export const findCreated = <T extends object>(table: RecordTable<T>, { userId, clientId }: ToolContext) =>
  clientId ? table.all(userId).find((record) => (record as { clientId?: unknown }).clientId === clientId) : undefined

/**
 * Creates a record with the fields in `told`; `complete` returns the other ones. If the request was repeated or edited,
 * the record that it has created before is changed instead.
 */
export function saveOnce<T extends object>(
  table: RecordTable<T>,
  context: ToolContext,
  told: Partial<T>,
  complete: () => T,
): T & Stored {
  const { userId, clientId } = context
  const known = findCreated(table, context)
  return known
    ? table.update(known, told)
    : table.insert(userId, { ...complete(), ...told, ...(clientId && { clientId }) })
}
