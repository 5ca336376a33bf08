import { createContext, use } from 'react'

/** The id of the block that contains an element. The user's answers are stored under this id. */
export const UiBlockIdProvider = createContext<string | null>(null)

export const useUiBlockId = (): string | null => use(UiBlockIdProvider)
