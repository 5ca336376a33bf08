import { useRef } from 'react'
import type { ChatSendOptions, useChatController } from '../useChatController'

type ChatController = ReturnType<typeof useChatController>

/**
 * Wraps a chat so that turns are answered one after the other. Without this, the upload of a video could end, and ask
 * for its reply, while another reply is still streaming.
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
