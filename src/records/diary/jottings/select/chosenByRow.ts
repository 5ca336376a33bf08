import { isClientOnlyMessageId, rowKeyOf } from '@/chat/engine/messages/messageIds'
import type { ChatMessage } from '@/chat/engine/types'
import type { MessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { isLocalId } from '@/core/storage/localIds'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'

/**
 * Chosen by their rows: a jotting written without a link has another id once it was sent. One that was deleted elsewhere
 * is no longer chosen.
 */
export function chosenByRow(selection: MessageSelection, jottings: readonly ChatMessage[]): MessageSelection {
  const { selectedMessageIds: rows, enterSelection, toggleSelectedMessage } = selection
  const rowOf = (id: string) => rowKeyOf(jottings.find((each) => each.id === id) ?? ({ id } as ChatMessage))
  return {
    ...selection,
    selectedMessageIds: jottings.filter((each) => rows.includes(rowKeyOf(each))).map(({ id }) => id),
    enterSelection: (jotting) => enterSelection({ ...jotting, id: rowKeyOf(jotting) }),
    toggleSelectedMessage: (id) => toggleSelectedMessage(rowOf(id)),
  }
}

/** As the server names them, which can share only what it knows; undefined while one still waits on this device. */
export async function storedIds(ids: readonly string[]): Promise<string[] | undefined> {
  const storedId = async (id: string) => {
    if (isClientOnlyMessageId(id)) return undefined
    return isLocalId(id) ? noteMessageRepository.getServerId(id) : id
  }
  const known = (await Promise.all(ids.map(storedId))).filter((id) => id !== undefined)
  return known.length === ids.length ? known : undefined
}
