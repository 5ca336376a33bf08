import { appLogger } from '@/core/log/appLogger'
import { contentOffset } from '@/ui/layout/contentOffset'
import { captureLoadAnchor, holdLoadAnchor, messagesInView, type LoadAnchor } from './loadAnchor'

const NEAR_BOTTOM_PX = 150
const LOAD_MORE_PX = 100
/** Scroll events within this time after `moveTo` or `scrollTo` were caused by this class, not by the user. */
const OWN_SCROLL_MS = 120
const SETTLE_MS = 500
/** If no scroll event has come for this long, the user has stopped scrolling. */
const RESTING_MS = 200
/** For this long after a list was opened, its height still changes, because cards are loaded late. */
const OPENING_MS = 5_000

export interface ChatScrollState {
  isLoading: boolean
  isInitializing: boolean
  hasMore: boolean
  isLoadingMore: boolean
  /** The list shows an old part of the conversation, so its end isn't the end of the conversation. */
  isEndAway: boolean
  autoScrollToBottom: boolean
  onLoadMore?: () => void
}

/**
 * Controls the scroll position of a message list. While a reply grows, the list stays at its end, unless the user has
 * scrolled up (`hasScrolledUp`).
 */
export class ChatScroll {
  private state: ChatScrollState = {
    isLoading: false,
    isInitializing: false,
    hasMore: false,
    isLoadingMore: false,
    isEndAway: false,
    autoScrollToBottom: true,
  }
  private container: HTMLElement | null = null
  private hasScrolledUp = false
  private isInteracting = false
  private isPointerDown = false
  private hasFoundStart = false
  /** The user has sent a message before the list was loaded. The list then opens at its end in any case. */
  private hasSentBeforeStart = false
  /** The element at which the list should open. While `isHeldAtStart` is true, it is kept at the top of the view. */
  private startSelector: string | undefined
  private isHeldAtStart = false
  private lastTop = 0
  private lastWidth = 0
  /** The height of all messages together at the last scroll event. */
  private lastHeight = 0
  /** The first visible message, and the share of its height that is above the viewport. */
  private reading: { row: HTMLElement; share: number } | undefined
  private restTimer: ReturnType<typeof setTimeout> | undefined
  private ownScrollAt = -Infinity
  /** Until this time, a list that the user hasn't touched stays at its end while its rows change their height. */
  private opensUntil = -Infinity
  private stickFrame = 0
  private anchor: LoadAnchor | null = null
  private endAnchor: (() => void) | undefined
  private waitingScroll: { smooth: boolean } | null = null
  private cleanups: (() => void)[] = []

  update(state: ChatScrollState): void {
    this.state = state
  }

  attach(container: HTMLElement | null): void {
    this.cleanups.splice(0).forEach((cleanup) => cleanup())
    this.endAnchor?.()
    this.container = container
    if (!container) return
    // Turn off the browser's own scroll anchoring, which would conflict with this class.
    container.style.overflowAnchor = 'none'
    this.lastTop = container.scrollTop
    this.lastWidth = container.clientWidth
    this.listen(container)
    this.followSizes(container)
    if (this.waitingScroll) {
      const { smooth } = this.waitingScroll
      this.waitingScroll = null
      requestAnimationFrame(() => container.isConnected && this.scrollToBottom(smooth))
    }
  }

  isNearBottom = (): boolean => !this.state.isEndAway && this.distanceToBottom() < NEAR_BOTTOM_PX

  scrollToBottom = (smooth = true): void => {
    const { container } = this
    if (!container) {
      this.waitingScroll = { smooth }
      return
    }
    afterTwoFrames(() => {
      this.ownScrollAt = performance.now()
      container.scrollTo({ top: container.scrollHeight, behavior: smooth ? 'smooth' : 'auto' })
    })
  }

  /** Called when the user wants to go to the end. From now on the list stays there while a reply grows. */
  followEnd = (): void => {
    this.isHeldAtStart = false
    this.hasScrolledUp = false
    this.isInteracting = false
  }

  scrollToBottomOnSend = (): void => {
    this.hasSentBeforeStart ||= !this.hasFoundStart
    this.followEnd()
    this.stickToBottom()
  }

  /** Called when the list jumps to a message. A growing reply must then no longer scroll the list to its end. */
  leaveEnd = (): void => {
    this.isHeldAtStart = false
    this.hasScrolledUp = true
  }

  scrollToAnchor = (selector: string): boolean => {
    const element = this.container?.querySelector(selector)
    if (!element) return false
    this.hasScrolledUp = true
    this.moveTo(Math.max(0, contentOffset(this.container!, element)))
    return true
  }

  stickToBottom = (): void => {
    this.stickFrame ||= requestAnimationFrame(this.stick)
  }

  private stick = (): void => {
    cancelAnimationFrame(this.stickFrame)
    this.stickFrame = 0
    if (!this.container || this.isInteracting) return
    // Scroll to the start element again. Before, the list may have been too short to show this element at the top.
    if (this.isHeldAtStart) this.scrollToAnchor(this.startSelector!)
    else if (!this.hasScrolledUp) this.moveToEnd()
  }

  /**
   * Sets the first scroll position: the element of `anchorSelector`, or the end. If the selector changes later, scrolls
   * to the new element.
   */
  findStart(anchorSelector?: string): void {
    const { container } = this
    if (!container || this.state.isInitializing || !this.state.autoScrollToBottom) return
    const isAskedAnew = anchorSelector !== undefined && anchorSelector !== this.startSelector
    if (this.hasFoundStart && !isAskedAnew) return
    this.startSelector = anchorSelector
    const isFirst = !this.hasFoundStart
    const isAsked = anchorSelector !== undefined && !(isFirst && this.hasSentBeforeStart)
    this.isHeldAtStart = isAsked && this.scrollToAnchor(anchorSelector)
    this.hasFoundStart = true
    if (isFirst) this.opensUntil = performance.now() + OPENING_MS
    if (this.isHeldAtStart || !isFirst) return
    if (container.scrollTop === 0 && container.scrollHeight > container.clientHeight)
      this.moveTo(container.scrollHeight)
    // `stick` checks the state again after the two frames, because the list may have scrolled to a search result
    // meanwhile.
    else afterTwoFrames(this.stick)
  }

  /** Called when a page of older messages has been added. Keeps the visible messages in their position. */
  restoreAnchor(): void {
    const { anchor, container } = this
    // No older messages were added this time. Don't call `endAnchor` yet: images in messages that were added earlier
    // may still be loading, and would push the visible messages down.
    if (!this.state.isLoadingMore && !anchor) return
    this.endAnchor?.()
    this.endAnchor = undefined
    if (this.state.isLoadingMore || !anchor || !container) return
    this.anchor = null
    this.endAnchor = holdLoadAnchor(container, anchor, (position) => this.moveTo(position))
  }

  /**
   * Loads older messages if the list is at its top. Called when a reply has ended or the messages have changed: a user
   * who is already at the top can't trigger another scroll event.
   */
  loadMoreAtTop(): void {
    // A hidden list always has the scroll position 0, so it would seem to be at its top.
    if (this.container?.clientHeight && this.hasScrolledUp) this.loadOlderIfAtTop()
  }

  private distanceToBottom(height = this.container?.clientHeight ?? 0): number {
    return this.container ? this.container.scrollHeight - this.container.scrollTop - height : 0
  }

  private moveTo(position: number): void {
    this.ownScrollAt = performance.now()
    this.container!.scrollTop = position
    this.lastTop = this.container!.scrollTop
  }

  private moveToEnd(): void {
    const end = Math.max(0, this.container!.scrollHeight - this.container!.clientHeight)
    if (Math.abs(this.container!.scrollTop - end) >= 1) this.moveTo(end)
  }

  private listen(container: HTMLElement): void {
    let frame = 0
    const scrolled = () => {
      frame = 0
      this.handleScroll()
    }
    let settling: ReturnType<typeof setTimeout>
    let before = { top: 0, hasScrolledUp: false }
    const touch = () => {
      this.opensUntil = -Infinity
    }
    const press = () => {
      touch()
      // Screen readers scroll to an element and press it in the same moment. Handle the scroll event first. Otherwise
      // the list would jump back to its end after the press.
      if (frame) {
        cancelAnimationFrame(frame)
        scrolled()
      }
      // If the user puts down a second finger, keep the state from before the first one.
      if (!this.isPointerDown) before = { top: container.scrollTop, hasScrolledUp: this.hasScrolledUp }
      this.isHeldAtStart = false
      this.isInteracting = true
      this.isPointerDown = true
      this.hasScrolledUp = true
    }
    const settle = () => {
      if (container.scrollTop !== before.top) return this.settle()
      // The user has tapped without scrolling. Scroll to the end again if the list has grown in the meantime.
      this.isInteracting = false
      this.hasScrolledUp = before.hasScrolledUp
      this.stickToBottom()
    }
    const release = ({ type }: Event) => {
      this.isPointerDown = false
      clearTimeout(settling)
      // After a `touchcancel` the browser may just have started to scroll, so compare the scroll positions later.
      if (type !== 'touchcancel' && container.scrollTop === before.top) settle()
      else settling = setTimeout(settle, SETTLE_MS)
    }
    const listeners: [string, (event: Event) => void, boolean?][] = [
      ['scroll', () => void (frame ||= requestAnimationFrame(scrolled))],
      ['touchstart', press],
      ['mousedown', press, false],
      ['touchend', release],
      ['mouseup', release, false],
      ['touchcancel', release],
      ['wheel', (event) => this.handleWheel(event as WheelEvent)],
    ]
    document.addEventListener('keydown', touch, true)
    listeners.forEach(([name, listener, passive = true]) => container.addEventListener(name, listener, { passive }))
    this.cleanups.push(() => {
      document.removeEventListener('keydown', touch, true)
      listeners.forEach(([name, listener]) => container.removeEventListener(name, listener))
      cancelAnimationFrame(frame)
      clearTimeout(settling)
    })
  }

  private handleWheel({ deltaY }: WheelEvent): void {
    this.isHeldAtStart = false
    this.opensUntil = -Infinity
    if (deltaY < 0) this.hasScrolledUp = true
    else if (this.isNearBottom()) this.hasScrolledUp = false
  }

  private handleScroll(): void {
    const top = this.container!.scrollTop
    if (this.hasNewWidth()) {
      // In a wider window the list is shorter, so the browser changes the scroll position. The user hasn't scrolled up.
      this.lastTop = top
      return
    }
    // This class scrolls all the time while a reply grows. But a long jump upwards comes from the user: the Home key or
    // the scroll bar.
    const isLeap = top < this.lastTop - this.container!.clientHeight
    const isOwn = !isLeap && performance.now() - this.ownScrollAt < OWN_SCROLL_MS
    const isNearBottom = this.isNearBottom()
    const isOpening = performance.now() < this.opensUntil && !this.hasScrolledUp
    // When the list gets shorter, the browser scrolls up to its new end. If the list has grown again before this event,
    // the position is far from the end, although the user hasn't scrolled.
    const isByBrowser = this.hasNewHeight() && !isLeap
    if (isOpening) this.stickToBottom()
    else if (((!isOwn && !isByBrowser) || this.isInteracting) && top < this.lastTop && !isNearBottom)
      this.hasScrolledUp = true
    else if (!isOwn && top > this.lastTop && isNearBottom && !this.isPointerDown) {
      this.hasScrolledUp = false
      this.isInteracting = false
    }
    this.loadOlderIfAtTop(isOpening)
    this.lastTop = top
    clearTimeout(this.restTimer)
    this.restTimer = setTimeout(() => this.noteReadingPosition(), RESTING_MS)
  }

  private loadOlderIfAtTop(isOpening = false): void {
    const { onLoadMore, isLoading, isLoadingMore, hasMore } = this.state
    const top = this.container!.scrollTop
    if (top < LOAD_MORE_PX && onLoadMore && !isLoading && !isLoadingMore && hasMore && !this.anchor) {
      // While a short list is opening, more messages are loaded only to fill the view. The user hasn't scrolled up.
      if (!isOpening) this.hasScrolledUp = true
      appLogger.info('[ChatScroll] Triggering load more', { scrollTop: top, isLoading, isLoadingMore, hasMore })
      if (!isOpening) this.anchor = captureLoadAnchor(this.container!)
      onLoadMore()
    }
  }

  private noteReadingPosition(): void {
    const { container } = this
    const [row] = container ? messagesInView(container) : []
    // A hidden page has no height, so there is no position to remember.
    if (row?.offsetHeight)
      this.reading = { row, share: (container!.scrollTop - contentOffset(container!, row)) / row.offsetHeight }
  }

  /** Keeps the text that the user is reading in view when the width of the window changes and lines wrap anew. */
  private keepReadingPosition(): void {
    if (!this.hasScrolledUp || !this.reading?.row.isConnected) return
    const { row, share } = this.reading
    this.moveTo(Math.max(0, contentOffset(this.container!, row) + share * row.offsetHeight))
  }

  private hasNewWidth(): boolean {
    const before = this.lastWidth
    this.lastWidth = this.container!.clientWidth
    return this.lastWidth !== before
  }

  private hasNewHeight(): boolean {
    const before = this.lastHeight
    this.lastHeight = this.container!.scrollHeight
    return this.lastHeight !== before
  }

  private settle(): void {
    if (!this.container || !this.isNearBottom()) return
    this.isInteracting = false
    const distance = this.distanceToBottom()
    if (!this.anchor && distance <= 1) this.hasScrolledUp = false
    if (distance <= 0) this.moveToEnd()
  }

  /** Adjusts the scroll position when messages grow or the keyboard or composer changes the height of the list. */
  private followSizes(container: HTMLElement): void {
    if (typeof ResizeObserver === 'undefined') return
    let height = container.clientHeight
    let width = container.clientWidth
    const observer = new ResizeObserver((entries) => {
      const { autoScrollToBottom, isInitializing } = this.state
      if (!autoScrollToBottom || isInitializing) return
      if (entries.some(({ target }) => target === container)) {
        const before = height
        height = container.clientHeight
        this.lastWidth = container.clientWidth
        // Ignore the width 0, which the list has while the page is hidden.
        if (this.lastWidth && width !== this.lastWidth) {
          width = this.lastWidth
          this.keepReadingPosition()
        }
        const wasNearBottom = this.distanceToBottom(before) < NEAR_BOTTOM_PX
        if (height > 0 && height !== before && wasNearBottom && (!this.isPointerDown || height > before))
          this.moveToEnd()
      }
      // Scroll before this frame is painted. Otherwise the list would visibly jump when a card is loaded late.
      if (entries.some(({ target }) => target !== container)) this.stick()
    })
    observer.observe(container)
    const observeRows = () => Array.from(container.children).forEach((row) => observer.observe(row))
    const rows = new MutationObserver(() => {
      observeRows()
      this.stickToBottom()
    })
    observeRows()
    rows.observe(container, { childList: true })
    this.cleanups.push(() => {
      observer.disconnect()
      rows.disconnect()
      cancelAnimationFrame(this.stickFrame)
      clearTimeout(this.restTimer)
      this.stickFrame = 0
    })
  }
}

const afterTwoFrames = (step: () => void): void => {
  requestAnimationFrame(() => requestAnimationFrame(step))
}
