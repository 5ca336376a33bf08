import { useEffect, useState } from 'react'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import { DiariesApi } from '@/services/DiariesApi'
import { GoalsApi } from '@/services/GoalsApi'
import type { ChatCardData, ChatCardType } from '../engine/cards/types'

interface OfflineKind {
  namespace: string
  /** Adds the changes that this device has not sent yet. Returns undefined if the record was deleted on this device. */
  withUnsentChanges: (card: { id: string }) => Promise<object | undefined>
}

/** The records with cards that users can change offline. */
const OFFLINE_KINDS: Partial<Record<ChatCardType, OfflineKind>> = {
  goal: { namespace: 'goals', withUnsentChanges: GoalsApi.withUnsentChanges },
  diary: { namespace: 'diaries', withUnsentChanges: DiariesApi.withUnsentChanges },
}

/**
 * The server keeps the saved cards up to date, but it doesn't know what the user has changed offline. This hook adds
 * these changes.
 */
export function useUnsentChanges(card: ChatCardData): ChatCardData {
  const [shown, setShown] = useState({ card, changed: card })
  useEffect(() => {
    const kind = OFFLINE_KINDS[card.type]
    const { id } = card
    if (!kind || !id) return
    let isOver = false
    const read = async () => {
      const found = await kind.withUnsentChanges({ ...card, id })
      if (!isOver) setShown({ card, changed: found ? { ...card, ...found } : { ...card, deleted: true } })
    }
    void read()
    const stop = subscribeLocalFirstInvalidation((namespace) => namespace === kind.namespace && void read())
    return () => {
      isOver = true
      stop()
    }
  }, [card])
  return shown.card === card ? shown.changed : card
}
