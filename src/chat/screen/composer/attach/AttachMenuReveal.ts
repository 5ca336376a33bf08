import { prefersReducedMotion } from '@/ui/layout/reducedMotion'

const SETTLE_MS = 180

/**
 * Draws the attachment menu at a progress from 0 (closed) to 1 (open). It slides in from below while the tab bar slides
 * out.
 */
export class AttachMenuReveal {
  private progress = 0
  private frame = 0
  private menuHeight = 0
  private tabbarHeight = 0

  /** How far the finger has to move from closed to open, in pixels. */
  get travel(): number {
    return Math.max(1, this.menuHeight - this.tabbarHeight)
  }

  /** To be called when the menu has been rendered, but is not visible yet. */
  measure(menu: HTMLElement | null | undefined): void {
    cancelAnimationFrame(this.frame)
    this.menuHeight = menu?.offsetHeight ?? 0
    this.tabbarHeight = document.querySelector<HTMLElement>('[data-cmp="MobileTabBar"]')?.offsetHeight ?? 0
  }

  show(progress: number): void {
    this.progress = Math.min(1, Math.max(0, progress))
    const { style } = document.documentElement
    style.setProperty('--chat-attach-menu-height', `${this.menuHeight}px`)
    style.setProperty('--chat-attach-menu-reveal', `${Math.round(this.progress * this.menuHeight)}px`)
    style.setProperty('--chat-attach-tabbar-h', `${Math.round((1 - this.progress) * this.tabbarHeight)}px`)
  }

  settle(target: 0 | 1, done: () => void): void {
    cancelAnimationFrame(this.frame)
    const from = this.progress
    const start = performance.now()
    const isStill = prefersReducedMotion()
    const step = (now: number) => {
      const time = isStill ? 1 : Math.min(1, Math.max(0, now - start) / SETTLE_MS)
      this.show(from + (target - from) * (1 - (1 - time) ** 3))
      if (time < 1) this.frame = requestAnimationFrame(step)
      else {
        this.stop()
        done()
      }
    }
    // Waits for the next frame even without an animation. A tap on "send" also closes the menu, and if the button moved
    // before the click, nothing would be sent.
    this.frame = requestAnimationFrame(step)
  }

  stop(): void {
    cancelAnimationFrame(this.frame)
    for (const name of ['menu-height', 'menu-reveal', 'tabbar-h'])
      document.documentElement.style.removeProperty(`--chat-attach-${name}`)
  }
}
