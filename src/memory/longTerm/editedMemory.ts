import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { AiMemory } from '@/services/memoriesApi'

/**
 * The memory in the editor. It is in a store, because the header has the button for a new memory, but the pane shows
 * the editor.
 */
export const useEditedMemory = create<{ memory?: AiMemory | 'new' }>()(() => ({}))
endsWithSession(useEditedMemory)

export const editMemory = (memory: AiMemory | 'new' | undefined): void => useEditedMemory.setState({ memory })
