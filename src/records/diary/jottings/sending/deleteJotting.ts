import { removeOutboxVoice } from '@/chat/engine/voiceMessages/voiceOutbox'
import type { NotesManager } from '../list/NotesManager'
import { dropUnsentText } from './unsentTexts'

/** Deletes a jotting. One that still waits here takes along what would be sent later. */
export async function deleteJotting(manager: NotesManager, id: string): Promise<void> {
  const clientId = manager.store.getState().messages.find((jotting) => jotting.id === id)?.clientId
  if (clientId) dropUnsentText(clientId)
  if (id.startsWith('voice-offline-')) await removeOutboxVoice(id)
  await manager.handleDeleteMessage(id)
}
