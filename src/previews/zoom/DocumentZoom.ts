import { clampZoomScale, stepZoomScale } from './zoomScale'

interface Point {
  x: number
  y: number
}

const WHEEL_STEP = 60

/**
 * Zooms a document within its scrolling frame, around the point under the fingers or the pointer. Changes the styles of
 * the elements directly, because rendering with React would lag behind the fingers.
 */
export class DocumentZoom {
  scale = 1
  private layout = { width: 0, height: 0 }
  private listener: (() => void) | null = null

  constructor(
    private readonly viewport: HTMLElement,
    private readonly sizer: HTMLElement,
    private readonly content: HTMLElement,
    private readonly padding: number,
  ) {}

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    return () => {
      this.listener = null
    }
  }

  /** Starts listening to touches, the wheel and changes of size. Returns a function that stops it. */
  start(): () => void {
    const { viewport } = this
    const controller = new AbortController()
    const options = { signal: controller.signal, passive: false }
    const pinch = this.followPinch()
    viewport.addEventListener('touchstart', pinch.begin, options)
    viewport.addEventListener('touchmove', pinch.move, options)
    viewport.addEventListener('touchend', pinch.end, options)
    viewport.addEventListener('touchcancel', pinch.end, options)
    viewport.addEventListener('wheel', this.followWheel(), options)
    for (const name of ['gesturestart', 'gesturechange'])
      viewport.addEventListener(name, (event) => event.preventDefault(), options)
    const observer = new ResizeObserver(this.measure)
    observer.observe(viewport)
    observer.observe(this.content)
    this.measure()
    return () => {
      controller.abort()
      observer.disconnect()
    }
  }

  zoomTo(wanted: number, focus?: Point): void {
    const scale = clampZoomScale(wanted)
    const { viewport, padding, scale: before } = this
    const frame = viewport.getBoundingClientRect()
    const x = focus ? focus.x - frame.left : viewport.clientWidth / 2
    const y = focus ? focus.y - frame.top : viewport.clientHeight / 2
    const left = (viewport.scrollLeft + x - padding) / before
    const top = (viewport.scrollTop + y - padding) / before
    this.scale = scale
    this.write()
    viewport.scrollLeft = left * scale + padding - x
    viewport.scrollTop = top * scale + padding - y
    this.listener?.()
  }

  step = (direction: number, focus?: Point): void => this.zoomTo(stepZoomScale(this.scale, direction), focus)

  reset = (): void => {
    this.zoomTo(1)
    this.viewport.scrollTo({ left: 0, top: 0, behavior: 'instant' })
  }

  private measure = (): void => {
    const width = Math.max(1, this.viewport.clientWidth - 2 * this.padding)
    const height = Math.max(1, this.content.offsetHeight || this.content.scrollHeight)
    if (width === this.layout.width && height === this.layout.height) return
    this.layout = { width, height }
    this.write()
  }

  private write(): void {
    const { scale, padding, layout } = this
    this.sizer.style.width = `${layout.width * scale + 2 * padding}px`
    this.sizer.style.height = `${layout.height * scale + 2 * padding}px`
    this.content.style.width = `${layout.width}px`
    this.content.style.transform = scale === 1 ? '' : `scale(${scale})`
  }

  private followPinch() {
    let start: { scale: number; distance: number } | null = null
    const begin = (event: TouchEvent) => {
      if (event.touches.length < 2) return
      event.preventDefault()
      start = { scale: this.scale, distance: distanceOf(event.touches) }
    }
    return {
      begin,
      move: (event: TouchEvent) => {
        if (event.touches.length < 2) {
          start = null
          return
        }
        if (!start) begin(event)
        event.preventDefault()
        const ratio = start!.distance ? distanceOf(event.touches) / start!.distance : 1
        this.zoomTo(start!.scale * ratio, middleOf(event.touches))
      },
      end: (event: TouchEvent) => {
        if (event.touches.length < 2) start = null
      },
    }
  }

  private followWheel() {
    let sum = 0
    return (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return
      event.preventDefault()
      sum += event.deltaY
      if (Math.abs(sum) < WHEEL_STEP) return
      this.step(-sum, { x: event.clientX, y: event.clientY })
      sum = 0
    }
  }
}

const distanceOf = ([one, other]: Iterable<Touch> & TouchList): number =>
  Math.hypot(one!.clientX - other!.clientX, one!.clientY - other!.clientY)

const middleOf = ([one, other]: Iterable<Touch> & TouchList): Point => ({
  x: (one!.clientX + other!.clientX) / 2,
  y: (one!.clientY + other!.clientY) / 2,
})
