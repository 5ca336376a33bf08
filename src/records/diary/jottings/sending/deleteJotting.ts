import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { noteDeletedOnTheWay } from '@/services/deletedOnTheWay'
import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. One that still waits here takes along what would be sent later. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const jotting = manager.find(id)
  // The server's copy may stand there before its answer has come: the row still knows under which id it was sent.
  noteDeletedOnTheWay(jotting ? rowKeyOf(jotting) : id)
  if (jotting?.clientId) dropUnsentText(jotting.clientId)
  await mediaUploadQueue.discard(id)
  await manager.handleDeleteMessage(id)
}
