import { useEffect, useState } from 'react'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import type { ChatCardData } from '../engine/cards/types'

interface OfflineRecords {
  /** The namespace of the records in the query cache, which reports changes. */
  namespace: string
  /** Resolves to undefined if the record was deleted on this device. */
  withUnsentChanges: (card: ChatCardData & { id: string }) => Promise<ChatCardData | undefined>
}

/**
 * For cards of records that users can change offline. The server keeps all cards up to date, but it doesn't know the
 * changes that this device has not sent yet. This hook adds them.
 */
export function useUnsentChanges<Card extends ChatCardData>(card: Card, records: OfflineRecords): Card {
  const [shown, setShown] = useState({ card, changed: card })
  useEffect(() => {
    const { id } = card
    if (!id) return
    let isOver = false
    const read = async () => {
      const changed = (await records.withUnsentChanges({ ...card, id })) ?? { ...card, deleted: true }
      if (!isOver) setShown({ card, changed: changed as Card })
    }
    void read()
    const stop = subscribeLocalFirstInvalidation((namespace) => namespace === records.namespace && void read())
    return () => {
      isOver = true
      stop()
    }
  }, [card, records])
  return shown.card === card ? shown.changed : card
}
