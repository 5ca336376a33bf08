import { liveQuery } from 'dexie'
import { useEffect, useState } from 'react'
import { readWaiting } from './outbox'

/** The records of one kind that wait in the outbox, latest first. */
export function useUnsentRecords<Payload>(entity: string): readonly Payload[] {
  const [records, setRecords] = useState<readonly Payload[]>([])
  useEffect(() => {
    const watching = liveQuery(() => readWaiting<Payload>(entity)).subscribe({
      next: (waiting) => setRecords(waiting.reverse()),
      // Without the database, the list shows what the server has.
      error: () => undefined,
    })
    return () => watching.unsubscribe()
  }, [entity])
  return records
}

/** Adds records that wait in the outbox to the server's list, unless only the response to their request was lost. */
export function withUnsent<Item extends { clientId?: string }>(
  listed: readonly Item[] | undefined,
  unsent: readonly Item[],
): readonly Item[] | undefined {
  const known = new Set(listed?.map(({ clientId }) => clientId))
  const missing = unsent.filter(({ clientId }) => !known.has(clientId))
  return missing.length ? [...missing, ...(listed ?? [])] : listed
}
