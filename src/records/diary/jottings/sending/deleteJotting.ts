import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { markDeletedWhileSending } from '@/services/deletedWhileSending'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. If it was not sent yet, its text and files are also removed from the queues. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const jotting = manager.find(id)
  // The request that sends the jotting knows it by its row key. `id` may already be the server's id, if the list has
  // received the server's copy before the response.
  markDeletedWhileSending(jotting ? rowKeyOf(jotting) : id)
  if (jotting?.clientId) dropUnsentText(jotting.clientId)
  await mediaUploadQueue.discard(id)
  await manager.handleDeleteMessage(id)
}
