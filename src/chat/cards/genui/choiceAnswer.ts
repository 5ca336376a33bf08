import { createContext, use } from 'react'

/** Sends an answer that was chosen with one tap. Returns true when it was sent. */
type ChoiceAnswerHandler = (text: string) => Promise<boolean>

/** Provided by a chat in which the user can answer. Without it, the choices in a reply are disabled. */
export const ChoiceAnswerProvider = createContext<ChoiceAnswerHandler | null>(null)

export const useChoiceAnswerHandler = (): ChoiceAnswerHandler | null => use(ChoiceAnswerProvider)
