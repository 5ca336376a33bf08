/** Seconds by the clock on the wall: a timer that comes late or sleeps loses none. */
export class Stopwatch {
  private banked = 0
  private since: number | undefined

  get seconds(): number {
    return this.banked + (this.since === undefined ? 0 : Math.max(0, Date.now() - this.since) / 1000)
  }

  start(): void {
    this.since ??= Date.now()
  }

  pause(): void {
    this.banked = this.seconds
    this.since = undefined
  }

  /** Goes on running, or goes on resting. */
  set(seconds: number): void {
    this.banked = seconds
    if (this.since !== undefined) this.since = Date.now()
  }
}
