import { useRef } from 'react'
import type { ChatSendOptions, useChatController } from '../useChatController'

type ChatController = ReturnType<typeof useChatController>

/**
 * Wraps a chat so that each question waits until the previous reply has ended. Otherwise a second reply could start
 * during the first one, for example as soon as a video is uploaded.
 */
export function useReplyTurns(chat: ChatController): ChatController {
  const last = useRef<Promise<unknown>>(Promise.resolve())
  const sendMessage = (messageId: string, content: string, options?: ChatSendOptions) => {
    const outcome = last.current.then(() => chat.sendMessage(messageId, content, options))
    last.current = outcome.catch(() => undefined)
    return outcome
  }
  return { ...chat, sendMessage }
}
