import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import type { ChatMessage } from '../types'
import { ChatScroll, type ChatScrollState } from './ChatScroll'

interface ChatScrollOptions extends Partial<ChatScrollState> {
  /** The caller's own ref to the scrolling element. This hook sets it. */
  scrollContainerRef?: RefObject<HTMLElement | null>
  historyMessages?: readonly ChatMessage[]
  /** The element at which the list opens instead of at its end. If it changes, the list scrolls to the new one. */
  initialAnchorSelector?: string
}

/** Controls the scroll position of one chat. Pass `callbackRef` as `ref` to the scrolling element. */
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
    // The last row may get taller when a reply ends, so scroll to the end again.
    if (!isLoading) scroll.stickToBottom()
  }, [scroll, isLoading])
  useEffect(() => scroll.loadMoreAtTop(), [scroll, isLoading, historyMessages])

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
