import { useState, type RefObject } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { AiApi } from '@/services/AiApi'
import { mergeChatMessages } from './messages/mergeChatMessages'
import { normalizeChatMessages } from './messages/normalizeChatMessages'
import { scrollToMessage } from './scroll/scrollToMessage'
import type { ChatMessage } from './types'
import type { useChatController } from './useChatController'

const AROUND = 20
const TRIES = 8
const TRY_EVERY_MS = 120

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Leads from a quote to the message it quotes, however far back that lies. */
export function useMessageNavigation(
  chat: Pick<ReturnType<typeof useChatController>, 'setMessages'>,
  scrollContainerRef: RefObject<HTMLElement | null>,
) {
  const [toast, setToast] = useState({ message: '', visible: false })

  const handleOpenQuotedMessage = async ({ id }: Partial<ChatMessage>) => {
    const show = () => scrollToMessage(scrollContainerRef.current, id)
    if (!id || show()) return
    try {
      const page = await AiApi.getChatHistoryAround({ messageId: id, limit: AROUND })
      const found = await normalizeChatMessages(page.messages)
      if (found.length) chat.setMessages((messages) => mergeChatMessages(messages, found))
      for (let attempt = 0; found.length && attempt < TRIES; attempt += 1) {
        await wait(TRY_EVERY_MS)
        if (show()) return
      }
    } catch (failure) {
      appLogger.warn('[AIChat] 跳转引用原消息失败', { error: failureText(failure), messageId: id })
    }
    setToast({ message: '引用的消息已删除或不可见', visible: true })
  }

  return {
    toast,
    dismissToast: () => setToast((current) => ({ ...current, visible: false })),
    handleOpenQuotedMessage: (quoted: Partial<ChatMessage>) => void handleOpenQuotedMessage(quoted),
  }
}
