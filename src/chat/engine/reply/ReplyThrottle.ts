import type { ReplyMessage } from '../types'

const HAND_OVER_MS = 50

/**
 * Holds the latest state of a reply and passes it on at most every 50 ms, and only while the page is visible. The final
 * state is passed on at once, even if the page is hidden, because the receiver stores it on the device.
 */
export class ReplyThrottle {
  latest: ReplyMessage | null = null
  private isDirty = false
  private isVisible = true
  private timer: ReturnType<typeof setTimeout> | undefined

  private handOver: (reply: ReplyMessage | null) => void = () => undefined

  /** Sets the function that receives the reply. */
  connect(handOver: (reply: ReplyMessage | null) => void): void {
    this.handOver = handOver
  }

  set(reply: ReplyMessage | null): void {
    this.latest = reply
    this.isDirty = true
    if (!reply?.isStreaming) this.flush()
    else if (this.isVisible) this.timer ??= setTimeout(() => this.flush(), HAND_OVER_MS)
  }

  change(next: (reply: ReplyMessage) => ReplyMessage): void {
    if (!this.latest) return
    const changed = next(this.latest)
    if (changed !== this.latest) this.set(changed)
  }

  flush(): void {
    this.cancel()
    if (!this.isDirty || (!this.isVisible && this.latest?.isStreaming)) return
    this.isDirty = false
    this.handOver(this.latest)
  }

  setVisible(isVisible: boolean): void {
    this.isVisible = isVisible
    if (isVisible) this.flush()
    else this.cancel()
  }

  cancel(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}
