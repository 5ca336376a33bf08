import { createContext, use } from 'react'

/** The block that an element stands in: answers are kept under its id. */
export const UiBlockIdProvider = createContext<string | null>(null)

export const useUiBlockId = (): string | null => use(UiBlockIdProvider)
