import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { markDeletedWhileSending } from '@/services/deletedWhileSending'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. If it was not sent yet, its text and files are also removed from the queues. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const jotting = manager.find(id)
  // Marks the row key, because the code that is sending the jotting only knows this id. `id` may already be the server's
  // id. If that was marked instead, the deleted jotting would appear again when the response arrives.
  markDeletedWhileSending(jotting ? rowKeyOf(jotting) : id)
  if (jotting?.clientId) dropUnsentText(jotting.clientId)
  await mediaUploadQueue.discard(id)
  await manager.handleDeleteMessage(id)
}
