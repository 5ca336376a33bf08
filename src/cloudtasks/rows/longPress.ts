import { useEffect, useState, type MouseEvent, type TouchEvent } from 'react'

const HOLD_MS = 500
const STILL_PX = 8
const VIBRATE_MS = 30
/** Phones also fire `contextmenu` after a long press. It is ignored for this time, or `onHold` would be called twice. */
const SAME_PRESS_MS = 700

/** Recognises long presses and right clicks on one element. */
class LongPress {
  private onHold?: () => void
  private from?: { x: number; y: number }
  private timer?: ReturnType<typeof setTimeout>
  private firedAt = -Infinity
  private hasFired = false

  readonly handlers = {
    onTouchStart: ({ touches }: TouchEvent) => {
      this.stop()
      this.hasFired = false
      const finger = touches[0]
      if (!this.onHold || touches.length > 1 || !finger) return
      this.from = { x: finger.clientX, y: finger.clientY }
      this.timer = setTimeout(this.fire, HOLD_MS)
    },
    onTouchMove: ({ touches }: TouchEvent) => {
      const finger = touches[0]
      if (!this.from || !finger) return
      const { x, y } = this.from
      if (Math.abs(finger.clientX - x) > STILL_PX || Math.abs(finger.clientY - y) > STILL_PX) this.stop()
    },
    onTouchEnd: (event: TouchEvent) => {
      this.stop()
      // Lifting the finger after a long press must not click anything: neither this element nor the sheet that has
      // opened under the finger.
      if (this.hasFired) event.preventDefault()
    },
    onTouchCancel: () => this.stop(),
    onContextMenu: (event: MouseEvent) => {
      if (!this.onHold) return
      event.preventDefault()
      if (Date.now() - this.firedAt >= SAME_PRESS_MS) this.fire()
    },
  }

  offer(onHold: (() => void) | undefined): void {
    this.onHold = onHold
  }

  readonly stop = (): void => {
    clearTimeout(this.timer)
    this.from = undefined
  }

  private readonly fire = (): void => {
    this.hasFired = this.from !== undefined
    this.stop()
    this.firedAt = Date.now()
    navigator.vibrate?.(VIBRATE_MS)
    this.onHold?.()
  }
}

/** Event handlers for an element that reacts to a long press and to a right click. */
export function useLongPress(onHold: (() => void) | undefined): LongPress['handlers'] {
  const [press] = useState(() => new LongPress())
  useEffect(() => {
    press.offer(onHold)
  })
  useEffect(() => press.stop, [press])
  return press.handlers
}
