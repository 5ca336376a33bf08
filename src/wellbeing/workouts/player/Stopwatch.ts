/** Measures seconds with the system clock, so it stays correct while the phone sleeps or timers are delayed. */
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

  /** Changes the time. A running stopwatch continues from there, and a paused one stays paused. */
  set(seconds: number): void {
    this.banked = seconds
    if (this.since !== undefined) this.since = Date.now()
  }
}
