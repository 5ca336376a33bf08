import { toast } from 'sonner'
import { requestChatDraftRestore } from '../drafts/chatDrafts'
import { persistUserText, trimTrailingWhitespace } from '../persistUserText'
import type { ChatMessage } from '../types'
import type { ChatSendOptions, useChatController } from '../useChatController'

interface TextTurn {
  text: string
  quoted?: Partial<ChatMessage> | null
  /** Where the text goes back if it never arrives. */
  draftScope: string
  sessionId?: string
  options?: ChatSendOptions
  /** The text stands in the list: the field may be emptied. */
  onShown: () => void
}

type ChatController = Pick<ReturnType<typeof useChatController>, 'setMessages' | 'sendMessage' | 'scrollToBottomOnSend'>

/** Sends what was written and waits for the answer. A turn that never reached the server comes back to the field. */
export async function sendTextTurn(chat: ChatController, turn: TextTurn): Promise<void> {
  const { quoted, draftScope, sessionId, options, onShown } = turn
  const content = trimTrailingWhitespace(turn.text)
  if (!content.trim()) return
  const { primaryMessageId, skipUserMessage } = await persistUserText({
    userContent: content,
    tempUserMessageId: `user-temp-${Date.now()}`,
    quoted,
    hasText: true,
    hasLocalAttachments: false,
    sessionId,
    setMessages: chat.setMessages,
  })
  onShown()
  chat.scrollToBottomOnSend()
  const { needsRecovery } = await chat.sendMessage(primaryMessageId, content, {
    ...options,
    ...(skipUserMessage && { skipUserMessage }),
    ...(quoted && { quotedMessageId: quoted.id }),
  })
  if (!needsRecovery) return
  // Whoever has written on keeps that; their failed words stand in the list, marked as failed.
  const isBack = requestChatDraftRestore(draftScope, content)
  toast.error(isBack ? '发送失败，内容已保留在输入框' : '发送失败，请重试')
}
