import type { ChatMessage } from '@/chat/engine/types'
import { useSelection } from '@/ui/lists/useSelection'

/** The messages that the user selects for sharing. */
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
