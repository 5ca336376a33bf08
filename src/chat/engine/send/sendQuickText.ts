import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { appendNewChatMessages } from '../messages/mergeChatMessages'
import { outgoingMessage } from '../messages/outgoingMessage'
import type { ChatMessage } from '../types'
import { storeUserText } from './storeUserText'
import type { TurnChat } from './TurnChat'

/** Sends a quick answer that a reply offers, without touching the composer. Resolves to true if it was sent. */
export async function sendQuickText(
  chat: TurnChat & { isLoading: boolean },
  words: string,
  sessionId?: string,
): Promise<boolean> {
  const content = words.trim()
  if (!content) return false
  if (chat.isLoading) {
    earlyToast.info('正在回复，稍后再点')
    return false
  }
  try {
    const stored = await storeUserText({ content, sessionId })
    const own: ChatMessage = { ...outgoingMessage(stored.id), ...stored, role: 'user', type: 'text', sending: false }
    chat.setMessages((messages) => appendNewChatMessages(messages, [own]))
    chat.scrollToBottomOnSend()
    void chat.sendMessage(stored.id, content, { skipUserMessage: true })
    return true
  } catch (failure) {
    appLogger.error('[Chat] 选项发送失败', { error: failureText(failure) })
    earlyToast.error('发送失败，请重试')
    return false
  }
}
