import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { markDeletedWhileSending } from '@/services/deletedWhileSending'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. If it was not sent yet, its text and files are also removed from the queues. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const jotting = manager.find(id)
  // The code that is sending the jotting knows only the row key, so the row key is marked as deleted. `id` may already
  // be the server's id. If `id` was marked, the deleted jotting would appear again when the response arrives.
  markDeletedWhileSending(jotting ? rowKeyOf(jotting) : id)
  if (jotting?.clientId) dropUnsentText(jotting.clientId)
  await mediaUploadQueue.discard(id)
  await manager.handleDeleteMessage(id)
}
