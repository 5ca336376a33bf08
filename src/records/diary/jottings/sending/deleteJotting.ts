import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { markDeletedWhileSending } from '@/services/deletedWhileSending'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. If it was not sent yet, its text and files are also removed from the queues. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const jotting = manager.find(id)
  // A request that is still sending the jotting looks for the id under which it was sent. That is the row key: the list
  // may already show the server's copy, which has another id.
  markDeletedWhileSending(jotting ? rowKeyOf(jotting) : id)
  if (jotting?.clientId) dropUnsentText(jotting.clientId)
  await mediaUploadQueue.discard(id)
  await manager.handleDeleteMessage(id)
}
