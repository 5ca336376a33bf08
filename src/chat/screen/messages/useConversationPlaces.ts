import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { scrollToMessage } from '@/chat/engine/scroll/scrollToMessage'
import { useChatScroll } from '@/chat/engine/scroll/useChatScroll'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

const TRIES = 8
const TRY_EVERY_MS = 120

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Where one stands in a conversation: at its end while it grows, at what a quote leads to. */
export function useConversationPlaces(conversation: Conversation, initialAnchorSelector?: string) {
  const { messages, isReplying, isInitializing, hasMore, isLoadingMore, loadMore, turnSignal, find } = conversation
  const container = useRef<HTMLElement>(null)
  const scroll = useChatScroll({
    scrollContainerRef: container,
    initialAnchorSelector,
    onLoadMore: loadMore,
    isLoading: isReplying,
    isInitializing,
    hasMore,
    isLoadingMore,
    historyMessages: messages,
  })
  const followTurn = useEffectEvent(() => scroll.scrollToBottomOnSend())
  useEffect(() => {
    if (turnSignal) followTurn()
  }, [turnSignal])

  const [notice, setNotice] = useState({ message: '', visible: false })
  const openQuoted = async ({ id }: Partial<ChatMessage>) => {
    const show = () => scrollToMessage(container.current, id)
    if (!id || show()) return
    try {
      const isThere = await find?.(id)
      for (let attempt = 0; isThere && attempt < TRIES; attempt += 1) {
        await wait(TRY_EVERY_MS)
        if (show()) return
      }
    } catch (failure) {
      appLogger.warn('[AIChat] 跳转引用原消息失败', { error: failureText(failure), messageId: id })
    }
    setNotice({ message: '引用的消息已删除或不可见', visible: true })
  }

  return {
    container,
    callbackRef: scroll.callbackRef,
    openQuoted: (quoted: Partial<ChatMessage>) => void openQuoted(quoted),
    notice,
    dismissNotice: () => setNotice((current) => ({ ...current, visible: false })),
  }
}

export type ConversationPlaces = ReturnType<typeof useConversationPlaces>
