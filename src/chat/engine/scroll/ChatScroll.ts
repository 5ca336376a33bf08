import { appLogger } from '@/core/log/appLogger'
import { contentOffset } from '@/ui/layout/contentOffset'
import { captureLoadAnchor, holdLoadAnchor, messagesInView, type LoadAnchor } from './loadAnchor'

const NEAR_BOTTOM_PX = 150
const LOAD_MORE_PX = 100
/** A scroll so soon after one of ours is its echo. */
const OWN_SCROLL_MS = 120
const SETTLE_MS = 500
/** By then a reader has stopped scrolling. */
const RESTING_MS = 200
/** A list that has just been opened grows and shrinks for so long: its cards come late. */
const OPENING_MS = 5_000

export interface ChatScrollState {
  isLoading: boolean
  isInitializing: boolean
  hasMore: boolean
  isLoadingMore: boolean
  /** The list ends far before the conversation does. */
  isEndAway: boolean
  autoScrollToBottom: boolean
  onLoadMore?: () => void
}

/**
 * Scrolls a list of messages: to its end while a reply grows, unless the user reads further up.
 * Everything turns on `hasScrolledUp`.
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
  /** Who speaks before the list stands follows the answer, wherever the list was to open. */
  private hasSpokenFirst = false
  /** The place that was asked for last, and whether it still stands at the top. */
  private startSelector: string | undefined
  private isHeldAtStart = false
  private lastTop = 0
  private lastWidth = 0
  /** The row that is being read, and how much of it lies above the view. */
  private reading: { row: HTMLElement; share: number } | undefined
  private restTimer: ReturnType<typeof setTimeout> | undefined
  private ownScrollAt = -Infinity
  /** Until then an untouched list stays at its end while its rows change their height. */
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
    // The browser must not move the view by itself: two would pull at it.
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

  /** The reader is on the way to the end, and a reply may grow meanwhile. */
  followEnd = (): void => {
    this.isHeldAtStart = false
    this.hasScrolledUp = false
    this.isInteracting = false
  }

  scrollToBottomOnSend = (): void => {
    this.hasSpokenFirst ||= !this.hasFoundStart
    this.followEnd()
    this.stickToBottom()
  }

  /** The list shows another place: a growing reply at its end no longer moves it. */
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
    // What comes late below the place makes room for it to reach the top.
    if (this.isHeldAtStart) this.scrollToAnchor(this.startSelector!)
    else if (!this.hasScrolledUp) this.moveToEnd()
  }

  /** Opens the list at its end, or at the place that was asked for. Another place later on leads there too. */
  findStart(anchorSelector?: string): void {
    const { container } = this
    if (!container || this.state.isInitializing || !this.state.autoScrollToBottom) return
    const isAskedAnew = anchorSelector !== undefined && anchorSelector !== this.startSelector
    if (this.hasFoundStart && !isAskedAnew) return
    this.startSelector = anchorSelector
    const isFirst = !this.hasFoundStart
    const isAsked = anchorSelector !== undefined && !(isFirst && this.hasSpokenFirst)
    this.isHeldAtStart = isAsked && this.scrollToAnchor(anchorSelector)
    this.hasFoundStart = true
    if (isFirst) this.opensUntil = performance.now() + OPENING_MS
    if (this.isHeldAtStart || !isFirst) return
    if (container.scrollTop === 0 && container.scrollHeight > container.clientHeight)
      this.moveTo(container.scrollHeight)
    // On a slow device a search hit may have been shown by then.
    else afterTwoFrames(this.stick)
  }

  /** Called when a page of older messages stands in the list. */
  restoreAnchor(): void {
    const { anchor, container } = this
    // Other news leave a running hold alone: pictures above may still be loading.
    if (!this.state.isLoadingMore && !anchor) return
    this.endAnchor?.()
    this.endAnchor = undefined
    if (this.state.isLoadingMore || !anchor || !container) return
    this.anchor = null
    this.endAnchor = holdLoadAnchor(container, anchor, (position) => this.moveTo(position))
  }

  /** Who waits at the upper edge can't scroll there once more when a reply has ended or the server is back. */
  readOnAtTop(): void {
    // A hidden list stands at its top, whatever is being read.
    if (this.container?.clientHeight && this.hasScrolledUp) this.askForOlder()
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
      // The scroll that has brought the pressed thing into view comes first, also when a screen reader does both at once.
      if (frame) {
        cancelAnimationFrame(frame)
        scrolled()
      }
      // A second finger changes nothing about what was before the first.
      if (!this.isPointerDown) before = { top: container.scrollTop, hasScrolledUp: this.hasScrolledUp }
      this.isHeldAtStart = false
      this.isInteracting = true
      this.isPointerDown = true
      this.hasScrolledUp = true
    }
    const settle = () => {
      if (container.scrollTop !== before.top) return this.settle()
      // A tap. What has grown under the finger is caught up with.
      this.isInteracting = false
      this.hasScrolledUp = before.hasScrolledUp
      this.stickToBottom()
    }
    const release = ({ type }: Event) => {
      this.isPointerDown = false
      clearTimeout(settling)
      // After a cancelled touch the list may only begin to move.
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
      // A window made wider shortens the list, and the browser moves it: the reader hasn't scrolled up.
      this.lastTop = top
      return
    }
    // The list moves all the time while a reply grows. A leap upwards is the reader's: the Home key, the scroll bar.
    const isLeap = top < this.lastTop - this.container!.clientHeight
    const isOwn = !isLeap && performance.now() - this.ownScrollAt < OWN_SCROLL_MS
    const isNearBottom = this.isNearBottom()
    const isOpening = performance.now() < this.opensUntil && !this.hasScrolledUp
    if (isOpening) this.stickToBottom()
    else if ((!isOwn || this.isInteracting) && top < this.lastTop && !isNearBottom) this.hasScrolledUp = true
    else if (!isOwn && top > this.lastTop && isNearBottom && !this.isPointerDown) {
      this.hasScrolledUp = false
      this.isInteracting = false
    }
    this.askForOlder(isOpening)
    this.lastTop = top
    clearTimeout(this.restTimer)
    this.restTimer = setTimeout(() => this.noteReading(), RESTING_MS)
  }

  private askForOlder(isOpening = false): void {
    const { onLoadMore, isLoading, isLoadingMore, hasMore } = this.state
    const top = this.container!.scrollTop
    if (top < LOAD_MORE_PX && onLoadMore && !isLoading && !isLoadingMore && hasMore && !this.anchor) {
      // A list that opens with little in it is only being filled.
      if (!isOpening) this.hasScrolledUp = true
      appLogger.info('[ChatScroll] Triggering load more', { scrollTop: top, isLoading, isLoadingMore, hasMore })
      if (!isOpening) this.anchor = captureLoadAnchor(this.container!)
      onLoadMore()
    }
  }

  private noteReading(): void {
    const { container } = this
    const [row] = container ? messagesInView(container) : []
    // The page may be hidden by now.
    if (row?.offsetHeight)
      this.reading = { row, share: (container!.scrollTop - contentOffset(container!, row)) / row.offsetHeight }
  }

  /** Lines are broken anew in a window of another width: the words that are being read stay in view. */
  private holdReading(): void {
    if (!this.hasScrolledUp || !this.reading?.row.isConnected) return
    const { row, share } = this.reading
    this.moveTo(Math.max(0, contentOffset(this.container!, row) + share * row.offsetHeight))
  }

  private hasNewWidth(): boolean {
    const before = this.lastWidth
    this.lastWidth = this.container!.clientWidth
    return this.lastWidth !== before
  }

  private settle(): void {
    if (!this.container || !this.isNearBottom()) return
    this.isInteracting = false
    const distance = this.distanceToBottom()
    if (!this.anchor && distance <= 1) this.hasScrolledUp = false
    if (distance <= 0) this.moveToEnd()
  }

  /** Follows growing messages, and the list's own height when the keyboard or the composer changes it. */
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
        // A page that is hidden has no width.
        if (this.lastWidth && width !== this.lastWidth) {
          width = this.lastWidth
          this.holdReading()
        }
        const wasNearBottom = this.distanceToBottom(before) < NEAR_BOTTOM_PX
        if (height > 0 && height !== before && wasNearBottom && (!this.isPointerDown || height > before))
          this.moveToEnd()
      }
      // At once, before this frame is painted: a card that comes late above the end must not show the list jumping.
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
