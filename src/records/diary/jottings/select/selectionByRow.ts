import { isClientOnlyMessageId, rowKeyOf } from '@/chat/engine/messages/messageIds'
import type { ChatMessage } from '@/chat/engine/types'
import type { MessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { isLocalId } from '@/core/storage/localIds'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'

/**
 * Keeps the selection by row key, because a jotting written offline gets a new id when it is sent. Jottings that were
 * deleted on another device are no longer selected.
 */
export function selectionByRow(selection: MessageSelection, jottings: readonly ChatMessage[]): MessageSelection {
  const { selectedMessageIds: rows, enterSelection, toggleSelectedMessage } = selection
  const rowOf = (id: string) => rowKeyOf(jottings.find((each) => each.id === id) ?? ({ id } as ChatMessage))
  return {
    ...selection,
    selectedMessageIds: jottings.filter((each) => rows.includes(rowKeyOf(each))).map(({ id }) => id),
    enterSelection: (jotting) => enterSelection({ ...jotting, id: rowKeyOf(jotting) }),
    toggleSelectedMessage: (id) => toggleSelectedMessage(rowOf(id)),
  }
}

/** The server's ids of jottings, which are needed to share them. Undefined if one of them was not sent yet. */
export async function storedIds(ids: readonly string[]): Promise<string[] | undefined> {
  const storedId = async (id: string) => {
    if (isClientOnlyMessageId(id)) return undefined
    return isLocalId(id) ? noteMessageRepository.getServerId(id) : id
  }
  const known = (await Promise.all(ids.map(storedId))).filter((id) => id !== undefined)
  return known.length === ids.length ? known : undefined
}
