import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import type { ChatMessage } from '../types'
import { ChatScroll, type ChatScrollState } from './ChatScroll'

interface ChatScrollOptions extends Partial<ChatScrollState> {
  /** Set to the list's element as well. */
  scrollContainerRef?: RefObject<HTMLElement | null>
  historyMessages?: readonly ChatMessage[]
  /** Where to open the list instead of at its end. Another one later on leads there. */
  initialAnchorSelector?: string
}

/** The scrolling of one chat. Hand `callbackRef` to the element that scrolls. */
export function useChatScroll(options: ChatScrollOptions) {
  const {
    isLoading = false,
    isInitializing = false,
    hasMore = false,
    isLoadingMore = false,
    isEndAway = false,
    autoScrollToBottom = true,
    onLoadMore,
    historyMessages,
    initialAnchorSelector,
  } = options
  const [scroll] = useState(() => new ChatScroll())
  const outerRef = useRef(options.scrollContainerRef)
  useLayoutEffect(() => {
    outerRef.current = options.scrollContainerRef
    scroll.update({ isLoading, isInitializing, hasMore, isLoadingMore, isEndAway, autoScrollToBottom, onLoadMore })
  })

  useLayoutEffect(() => scroll.restoreAnchor(), [scroll, isLoadingMore, historyMessages])
  useLayoutEffect(
    () => scroll.findStart(initialAnchorSelector),
    [scroll, isInitializing, historyMessages, initialAnchorSelector],
  )
  useEffect(() => {
    // The last line of a finished reply may be taller than what was there before.
    if (!isLoading) scroll.stickToBottom()
  }, [scroll, isLoading])
  useEffect(() => scroll.readOnAtTop(), [scroll, isLoading, historyMessages])

  const [callbackRef] = useState(() => (element: HTMLElement | null) => {
    scroll.attach(element)
    if (outerRef.current) outerRef.current.current = element
  })
  const { scrollToBottom, scrollToBottomOnSend, scrollToAnchor, followEnd, leaveEnd, isNearBottom } = scroll
  return {
    callbackRef,
    scrollToBottom,
    scrollToBottomOnSend,
    scrollToAnchor,
    followEnd,
    leaveEnd,
    isNearBottom,
    isLoadingMore,
  }
}
