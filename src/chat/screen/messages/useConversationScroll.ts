import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Conversation } from '@/chat/engine/Conversation'
import { scrollToMessage } from '@/chat/engine/scroll/scrollToMessage'
import { useChatScroll } from '@/chat/engine/scroll/useChatScroll'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

export interface ConversationScrollOptions {
  /** Opens the list at this element instead of at its end. */
  initialScrollAnchorSelector?: string
  /** The message to scroll to, for example from a search result or a notification. */
  highlightMessageId?: string
  highlightMs?: number
  /** Called when the message has been shown, or was not found. */
  onHighlighted?: (messageId: string) => void
}

const TRIES = 10
const TRY_EVERY_MS = 120
const HIGHLIGHT_MS = 3_000
/** How long a new list waits before it scrolls to `highlightMessageId`. Before that, it scrolls to its end. */
const SETTLED_MS = 300

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/**
 * Controls the scroll position of a conversation. The list stays at its newest message, until the user scrolls up or
 * opens an older message from a quote or a search.
 */
export function useConversationScroll(conversation: Conversation, options: ConversationScrollOptions = {}) {
  const { messages, isReplying, isInitializing, hasMore, isLoadingMore, loadMore, turnSignal, find, found } =
    conversation
  const showRow = conversation.show
  const { initialScrollAnchorSelector, highlightMessageId, highlightMs = HIGHLIGHT_MS, onHighlighted } = options
  const container = useRef<HTMLElement>(null)
  const scroll = useChatScroll({
    scrollContainerRef: container,
    initialAnchorSelector: initialScrollAnchorSelector,
    onLoadMore: loadMore,
    isLoading: isReplying,
    isInitializing,
    hasMore,
    isLoadingMore,
    isEndAway: Boolean(found),
    historyMessages: messages,
  })
  const followEnd = () => {
    found?.leave()
    scroll.scrollToBottomOnSend()
  }
  const followTurn = useEffectEvent(followEnd)
  useEffect(() => {
    if (turnSignal) followTurn()
  }, [turnSignal])

  const isOutOfView = (id: string): boolean => {
    const ids = messages.map((message) => message.id)
    return found !== undefined && ids.indexOf(id) > ids.indexOf(found.lastId)
  }
  /** Scrolls to a message, and loads it first if it is far back. Returns false if the message no longer exists. */
  const goToMessage = async (id: string, durationMs?: number): Promise<boolean> => {
    const show = (scrollTo?: (row: HTMLElement) => void) => {
      const isThere = scrollToMessage(container.current, id, durationMs, showRow ? () => showRow(id) : scrollTo)
      if (isThere) scroll.leaveEnd()
      return isThere
    }
    if (!isOutOfView(id) && show()) return true
    try {
      const isFound = await find?.(id)
      // Otherwise the list could scroll back to its newest message before it shows the one that was found.
      if (isFound) scroll.leaveEnd()
      for (let attempt = 0; isFound && attempt < TRIES; attempt += 1) {
        await wait(TRY_EVERY_MS)
        // Jumps to the message. A smooth scroll would pass all messages in between, and would end at the wrong place if
        // other messages load meanwhile.
        if (show((row) => row.scrollIntoView({ block: 'center' }))) return true
      }
    } catch (failure) {
      appLogger.warn('[AIChat] 加载消息上下文失败', { error: failureText(failure), messageId: id })
    }
    return false
  }

  const highlight = useEffectEvent(async (id: string) => {
    if (!(await goToMessage(id, highlightMs))) appLogger.warn('[AIChat] 上下文窗口未包含目标消息', { messageId: id })
    onHighlighted?.(id)
  })
  useEffect(() => {
    if (!highlightMessageId || isInitializing) return
    const timer = setTimeout(() => void highlight(highlightMessageId), SETTLED_MS)
    return () => clearTimeout(timer)
  }, [highlightMessageId, isInitializing])

  const [notice, setNotice] = useState({ message: '', visible: false })
  const openQuoted = async ({ id }: Partial<ChatMessage>) => {
    if (id && !(await goToMessage(id))) setNotice({ message: '引用的消息已删除或不可见', visible: true })
  }

  return {
    container,
    callbackRef: scroll.callbackRef,
    followEnd: found ? followEnd : scroll.followEnd,
    isEndAway: Boolean(found),
    openQuoted: (quoted: Partial<ChatMessage>) => void openQuoted(quoted),
    notice,
    dismissNotice: () => setNotice((current) => ({ ...current, visible: false })),
  }
}

export type ConversationScroll = ReturnType<typeof useConversationScroll>
