import { createContext, use } from 'react'

/** Sends an answer that was chosen with one tap. True when it was sent. */
type ChoiceAnswerHandler = (text: string) => Promise<boolean>

/** Given by the chat with the composer; without it choices in a reply can be read and not pressed. */
export const ChoiceAnswerProvider = createContext<ChoiceAnswerHandler | null>(null)

export const useChoiceAnswerHandler = (): ChoiceAnswerHandler | null => use(ChoiceAnswerProvider)
