import { scrollsSideways } from '@/ui/page/swipePanels'
import {
  caretAt,
  clearForeignSelection,
  isOperated,
  rangeIn,
  selectedTextIn,
  selectWord,
  type Point,
} from './textSelection'

const LONG_PRESS_MS = 450
/**
 * If a finger hasn't moved for this time, the app prevents the browser from selecting text. The browser would begin to
 * do so a little later.
 */
const HOLD_AFTER_MS = 250
const STILL_PX = 10
/**
 * A pinch ends with one finger on the message, which the browser reports as a long press. Within this time after a
 * pinch, long presses are ignored.
 */
const PINCH_GUARD_MS = 1_000

const SWIPE_FROM_PX = 12
const SWIPE_MAX_PX = 84
export const SWIPE_QUOTE_PX = 64

const TAP_MS = 250
const SECOND_TAP_WITHIN_MS = 350
const SECOND_TAP_WITHIN_PX = 24
/**
 * After a double tap, the browser may select text itself. The app waits for this time, and selects a word only if the
 * browser has selected nothing.
 */
const SELECT_AFTER_MS = 80

export interface TouchedMessage {
  box: HTMLElement
  /** Absent where the message can't be quoted. */
  onQuote?: () => void
  onMenu: (at: Point) => void
  /** Called with the distance that the message is swiped aside: 0 or negative. */
  onSwipe: (x: number) => void
  /** Called after a double tap has selected a word. `written` is the text element around it. */
  onSelect: (written: HTMLElement) => void
}

interface Tap {
  box: HTMLElement
  at: Point
  time: number
}

let running: MessageTouch | undefined
let lastTap: Tap | undefined
let lastPinch = -Infinity

export const wasJustPinched = (): boolean => Date.now() - lastPinch < PINCH_GUARD_MS

/** Whether a finger rests on the message. The browser must not select text there then. */
export const isHeld = (box: HTMLElement): boolean => running?.holds(box) ?? false

/** Handles a touch that has just begun on a message: a long press, a swipe to quote the message, or a double tap. */
export function followTouch(event: TouchEvent, message: TouchedMessage): void {
  running?.stop()
  if (event.touches.length > 1) {
    lastPinch = Date.now()
    lastTap = undefined
  } else running = new MessageTouch(event, message)
}

const pointOf = ({ touches, changedTouches }: TouchEvent): Point => {
  const { clientX, clientY } = (touches[0] ?? changedTouches[0])!
  return { x: clientX, y: clientY }
}

function listen(target: EventTarget, type: string, handle: (event: Event) => void, isFirst = false): () => void {
  target.addEventListener(type, handle, isFirst)
  return () => target.removeEventListener(type, handle, isFirst)
}

class MessageTouch {
  private readonly start: Point
  private readonly startTime = Date.now()
  private readonly canTap: boolean
  private canSwipe: boolean
  /** How far the message is swiped aside, in pixels; undefined until it moves. */
  private swipe?: number
  private hasMenu = false
  private isStill = true
  /** The browser is prevented from selecting text. */
  private isHeld = false
  private readonly timers: ReturnType<typeof setTimeout>[]
  private restListeners: (() => void)[] = []
  private readonly endListening: (() => void)[]

  constructor(
    event: TouchEvent,
    private readonly message: TouchedMessage,
  ) {
    const { box, onQuote } = message
    this.start = pointOf(event)
    this.canTap = !isOperated(event.target)
    this.canSwipe = Boolean(onQuote) && !isDraggedSideways(event.target as Element, box)
    const hadSelection = Boolean(rangeIn(box))
    this.timers = [
      setTimeout(() => {
        // If the browser has begun to select text during this touch, the app lets it continue.
        if (hadSelection || !rangeIn(box)) this.holdSelection()
      }, HOLD_AFTER_MS),
      setTimeout(this.openMenu, LONG_PRESS_MS),
    ]
    this.endListening = [
      // Listens in the capture phase. Otherwise, an element that is dragged within the message could stop the event, and
      // the finger would still count as resting.
      listen(box, 'touchmove', (move) => this.endRestWhenMoved(move as TouchEvent), true),
      listen(box, 'touchmove', (move) => this.move(move as TouchEvent)),
      listen(box, 'touchend', (end) => this.end(end as TouchEvent)),
      listen(box, 'touchcancel', () => this.stop()),
    ]
  }

  holds(box: HTMLElement): boolean {
    return this.isHeld && this.message.box === box
  }

  private holdSelection(): void {
    const { box } = this.message
    this.isHeld = true
    this.restListeners = [
      listen(box, 'selectstart', (event) => event.preventDefault()),
      listen(document, 'selectionchange', () => clearForeignSelection(box)),
    ]
    clearForeignSelection(box)
  }

  private readonly openMenu = (): void => {
    const { box, onMenu } = this.message
    if (!this.isHeld && rangeIn(box)) return
    this.hasMenu = true
    onMenu(this.start)
    navigator.vibrate?.(50)
  }

  private endRest(): void {
    this.timers.forEach(clearTimeout)
    this.restListeners.forEach((end) => end())
  }

  private endRestWhenMoved(event: TouchEvent): void {
    const { x, y } = pointOf(event)
    if (Math.abs(x - this.start.x) <= STILL_PX && Math.abs(y - this.start.y) <= STILL_PX) return
    this.isStill = false
    this.endRest()
  }

  private move(event: TouchEvent): void {
    const { x, y } = pointOf(event)
    const dx = x - this.start.x
    const dy = y - this.start.y
    if (!this.canSwipe || this.hasMenu) return
    if (this.swipe === undefined) {
      // With a text selection, the finger is dragging one of its ends: this is not a swipe.
      if (getSelection()?.isCollapsed === false) this.canSwipe = false
      if (!this.canSwipe || dx > -SWIPE_FROM_PX || -dx <= 1.2 * Math.abs(dy)) return
    }
    this.swipe = Math.min(0, Math.max(-SWIPE_MAX_PX, dx))
    this.message.onSwipe(this.swipe)
  }

  private end(event: TouchEvent): void {
    const { swipe = 0 } = this
    this.stop()
    // After a long press has opened the menu, lifting the finger must not click anything.
    if (this.hasMenu) event.preventDefault()
    if (swipe <= -SWIPE_QUOTE_PX) {
      navigator.vibrate?.(30)
      this.message.onQuote?.()
    }
    if (this.canTap && this.isStill && !this.hasMenu && Date.now() - this.startTime < TAP_MS) this.tap()
  }

  private tap(): void {
    const { start: at, startTime, message } = this
    const { box, onSelect } = message
    const isSecond =
      lastTap?.box === box &&
      startTime - lastTap.time <= SECOND_TAP_WITHIN_MS &&
      Math.hypot(at.x - lastTap.at.x, at.y - lastTap.at.y) <= SECOND_TAP_WITHIN_PX
    lastTap = isSecond ? undefined : { box, at, time: Date.now() }
    if (!isSecond) return
    setTimeout(() => {
      if (!box.isConnected || selectedTextIn(box)) return
      const caret = caretAt(at)
      const written = caret && selectWord(caret, box, at)
      if (written) onSelect(written)
    }, SELECT_AFTER_MS)
  }

  /** Ends the handling of this touch. Also called when the browser takes the touch over to scroll. */
  stop(): void {
    this.endRest()
    this.endListening.forEach((end) => end())
    if (this.swipe !== undefined) this.message.onSwipe(0)
    this.swipe = undefined
    if (running === this) running = undefined
  }
}

/**
 * Whether the touch began on something that moves sideways itself: the progress bar of a recording, or a wide table.
 */
const isDraggedSideways = (target: Element, box: HTMLElement): boolean =>
  Boolean(target.closest('[data-voice-scrub]')) || scrollsSideways(target, box)
