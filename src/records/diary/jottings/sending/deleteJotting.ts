import { mediaUploadQueue } from '@/services/uploads/MediaUploadQueue'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. One that still waits here takes along what would be sent later. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const clientId = manager.find(id)?.clientId
  if (clientId) dropUnsentText(clientId)
  await mediaUploadQueue.discard(id)
  await manager.handleDeleteMessage(id)
}
