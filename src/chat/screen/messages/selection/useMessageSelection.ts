import { useState } from 'react'
import type { ChatMessage } from '@/chat/engine/types'

/** Messages that are being picked to be shared. */
export function useMessageSelection() {
  /** In the order in which they were picked; undefined while nobody picks. */
  const [selectedIds, setSelectedIds] = useState<readonly string[]>()
  return {
    selectionMode: selectedIds !== undefined,
    selectedMessageIds: selectedIds ?? [],
    enterSelection: ({ id }: ChatMessage) => setSelectedIds([id]),
    toggleSelectedMessage: (id: string) =>
      setSelectedIds((ids = []) => (ids.includes(id) ? ids.filter((each) => each !== id) : [...ids, id])),
    exitSelection: () => setSelectedIds(undefined),
  }
}

export type MessageSelection = ReturnType<typeof useMessageSelection>
