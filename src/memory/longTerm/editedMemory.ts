import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { AiMemory } from '@/services/memoriesApi'

/** The memory that is being edited. The button that creates one is in the header, while the pane renders the editor. */
export const useEditedMemory = create<{ memory?: AiMemory | 'new' }>()(() => ({}))
endsWithSession(useEditedMemory)

export const editMemory = (memory: AiMemory | 'new' | undefined): void => useEditedMemory.setState({ memory })
