import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { AiMemory } from '@/services/memoriesApi'

/** The memory that is being written: its button stands in the header, its sheet in the pane. */
export const useEditedMemory = create<{ memory?: AiMemory | 'new' }>()(() => ({}))
endsWithSession(useEditedMemory)

export const editMemory = (memory: AiMemory | 'new' | undefined): void => useEditedMemory.setState({ memory })
