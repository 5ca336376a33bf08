import { SKY, type Point } from './starSky'

const MIN_ZOOM = 0.75
const MAX_ZOOM = 3.5
/** If a pointer moves less than this, the gesture is a tap. */
const SLACK = 6
/** The additional zoom for an opened domain. */
const FOCUS = 2.6
const START = { x: 0, y: 0, zoom: 1 }

const clamp = (value: number, most: number): number => Math.min(most, Math.max(-most, value))
const middle = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })
const between = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y)

/** The visible part of the sky. A drag only changes the transform of the drawn sky, so nothing rerenders. */
export class SkyCamera {
  /** The last gesture has moved the sky, so its click must not select anything. */
  hasMoved = false
  private view = START
  private centre: Point = { x: SKY.width / 2, y: SKY.height / 2 }
  private isFocused = false
  private readonly pointers = new Map<number, Point>()
  private canvas: HTMLElement | undefined
  /**
   * Measured by a `ResizeObserver`. Reading the size directly after a render would force the browser to lay out all
   * stars.
   */
  private pixelsPerUnit = 0
  private isAway = false

  /** `onAway` is called when the view leaves its initial position, and when it is back there. */
  constructor(private readonly onAway: (isAway: boolean) => void) {}

  /** Returns a function that removes the listeners. */
  attach(canvas: HTMLElement): () => void {
    this.canvas = canvas
    const listeners = {
      pointerdown: this.press,
      pointermove: this.move,
      pointerup: this.release,
      pointercancel: this.release,
      lostpointercapture: this.release,
      pointerleave: this.leave,
    }
    const all = Object.entries(listeners) as [string, EventListener][]
    for (const [name, listener] of all) canvas.addEventListener(name, listener)
    const sizes = new ResizeObserver(this.resize)
    sizes.observe(canvas)
    return () => {
      for (const [name, listener] of all) canvas.removeEventListener(name, listener)
      sizes.disconnect()
    }
  }

  lookAt(centre: Point | undefined): void {
    this.isFocused = !!centre
    this.centre = centre ?? { x: SKY.width / 2, y: SKY.height / 2 }
    this.apply()
  }

  private resize = ([entry]: ResizeObserverEntry[]): void => {
    const { width, height } = entry!.contentRect
    this.pixelsPerUnit = Math.min(width / SKY.width, height / SKY.height)
    this.apply()
  }

  reset = (): void => {
    this.view = START
    this.apply()
  }

  private apply = (): void => {
    const { canvas, view, centre } = this
    if (!canvas) return
    const factor = view.zoom * (this.isFocused ? FOCUS : 1)
    const x = SKY.width / 2 - centre.x * factor + view.x
    const y = SKY.height / 2 - centre.y * factor + view.y
    const { style } = canvas
    // The transform changes at each step of a drag. If it were a CSS variable of the canvas, the browser would
    // recalculate the style of every star each time.
    canvas.querySelector<SVGElement>('.star-sky-view')!.style.transform = `translate(${x}px, ${y}px) scale(${factor})`
    style.setProperty('--sky-zoom', String(Math.max(1, view.zoom)))
    // The size of a screen pixel in units of the sky. With it, names keep their size on the screen when the user zooms.
    style.setProperty('--sky-pixel', String(1 / ((this.pixelsPerUnit || 1) * factor)))
    const isAway = view.x !== 0 || view.y !== 0 || view.zoom !== 1
    if (isAway !== this.isAway) this.onAway(isAway)
    this.isAway = isAway
  }

  private setDragging(isDragging: boolean): void {
    this.canvas!.toggleAttribute('data-dragging', isDragging)
  }

  private press = (event: PointerEvent): void => {
    if (event.button > 0 || this.pointers.size === 2) return
    event.stopPropagation()
    if (!this.pointers.size) this.hasMoved = false
    this.pointers.set(event.pointerId, { x: event.clientX, y: event.clientY })
    if (this.pointers.size === 2) this.beginDrag()
  }

  private beginDrag(): void {
    this.hasMoved = true
    this.setDragging(true)
    for (const id of this.pointers.keys()) this.canvas!.setPointerCapture(id)
  }

  private move = (event: PointerEvent): void => {
    const last = this.pointers.get(event.pointerId)
    if (!last) return
    const next = { x: event.clientX, y: event.clientY }
    if (!this.hasMoved) {
      if (between(last, next) < SLACK) return
      this.beginDrag()
    }
    this.pointers.set(event.pointerId, next)
    const scale = this.pixelsPerUnit
    if (!scale) return
    const other = [...this.pointers].find(([id]) => id !== event.pointerId)?.[1]
    const anchor = other ? middle(other, last) : last
    const target = other ? middle(other, next) : next
    const factor = other ? between(other, next) / (between(other, last) || between(other, next) || 1) : 1
    this.follow({ anchor, target, factor, scale })
  }

  /** Moves and zooms the sky, so that the point under the fingers stays under them. */
  private follow(drag: { anchor: Point; target: Point; factor: number; scale: number }): void {
    const { anchor, target, scale } = drag
    const { x, y, zoom: before } = this.view
    const box = this.canvas!.getBoundingClientRect()
    const zoom = Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, before * drag.factor))
    const share = zoom / before
    const gripX = (anchor.x - box.left - box.width / 2) / scale
    const gripY = (anchor.y - box.top - box.height / 2) / scale
    this.view = {
      x: clamp(gripX - (gripX - x) * share + (target.x - anchor.x) / scale, 360 * zoom),
      y: clamp(gripY - (gripY - y) * share + (target.y - anchor.y) / scale, 270 * zoom),
      zoom,
    }
    this.apply()
  }

  private release = (event: PointerEvent): void => {
    // On a touch screen, the browser first captures the pointer for the pressed star. When the canvas takes it over,
    // the star fires `lostpointercapture`, but the gesture isn't over.
    if (event.type === 'lostpointercapture' && event.target !== this.canvas) return
    this.pointers.delete(event.pointerId)
    if (!this.pointers.size) this.setDragging(false)
  }

  private leave = (event: PointerEvent): void => {
    if (!this.hasMoved) this.pointers.delete(event.pointerId)
  }
}
