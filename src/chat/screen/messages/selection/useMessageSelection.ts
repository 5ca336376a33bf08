import type { ChatMessage } from '@/chat/engine/types'
import { useSelection } from '@/ui/lists/useSelection'

/** Messages that are being picked to be shared. */
export function useMessageSelection() {
  const { isChoosing, ids, start, toggle, end } = useSelection()
  return {
    selectionMode: isChoosing,
    selectedMessageIds: [...ids],
    enterSelection: ({ id }: ChatMessage) => start(id),
    toggleSelectedMessage: toggle,
    exitSelection: end,
  }
}

export type MessageSelection = ReturnType<typeof useMessageSelection>
