import { watchMediaElement } from '@/media/watchMediaElements'

const VOLUME = 0.4

/** The background music of a workout. It loops, and is quieter than the voice. */
export class CourseMusic {
  private element: HTMLAudioElement | undefined
  private isMuted = false

  play(url: string | undefined): void {
    if (!url) return
    if (!this.element) {
      this.element = new Audio(url)
      watchMediaElement(this.element, 'background')
      this.element.loop = true
      this.element.volume = VOLUME
      this.element.muted = this.isMuted
    }
    this.element.play().catch(() => undefined)
  }

  pause(): void {
    this.element?.pause()
  }

  mute(isMuted: boolean): void {
    this.isMuted = isMuted
    if (this.element) this.element.muted = isMuted
  }

  release(): void {
    const { element } = this
    this.element = undefined
    element?.pause()
    element?.removeAttribute('src')
    element?.load()
  }
}
