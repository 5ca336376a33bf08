import { useRef } from 'react'
import type { ChatSendOptions, useChatController } from '../useChatController'

type ChatController = ReturnType<typeof useChatController>

/** The same chat, answering one turn after the other: a video may arrive while the next question is being answered. */
export function useReplyTurns(chat: ChatController): ChatController {
  const last = useRef<Promise<unknown>>(Promise.resolve())
  const sendMessage = (messageId: string, content: string, options?: ChatSendOptions) => {
    const outcome = last.current.then(() => chat.sendMessage(messageId, content, options))
    last.current = outcome.catch(() => undefined)
    return outcome
  }
  return { ...chat, sendMessage }
}
