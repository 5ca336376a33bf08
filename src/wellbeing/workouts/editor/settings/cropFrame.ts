import { clamp } from '@/core/clamp'

export interface Size {
  width: number
  height: number
}
export interface Point {
  x: number
  y: number
}
/**
 * Where the image is shown behind the crop window. `scale` is screen pixels per image pixel. `offset` is the image's
 * top left corner relative to the window.
 */
export interface Framing {
  scale: number
  offset: Point
}

/**
 * The size of the crop window, whose ratio is 16:9. The height is calculated, because the browser rounds a measured
 * height, which would distort the cover.
 */
export const windowOf = (width: number): Size => ({ width, height: (width * 9) / 16 })

const MAX_ZOOM = 4
const MAX_OUTPUT_WIDTH = 1280

/** The smallest scale at which the image covers the window. */
const coverScale = (image: Size, view: Size): number => Math.max(view.width / image.width, view.height / image.height)

export function clampOffset({ x, y }: Point, scale: number, image: Size, view: Size): Point {
  const hold = (offset: number, length: number, window: number) => {
    const room = window - length * scale
    return room >= 0 ? room / 2 : clamp(offset, room, 0)
  }
  return { x: hold(x, image.width, view.width), y: hold(y, image.height, view.height) }
}

export function firstFraming(image: Size, view: Size): Framing {
  const scale = coverScale(image, view)
  const middle = { x: (view.width - image.width * scale) / 2, y: (view.height - image.height * scale) / 2 }
  return { scale, offset: clampOffset(middle, scale, image, view) }
}

/** Zooms to the scale `wished`. The point at `anchor` stays in place, unless that would leave a gap at the edge. */
export function zoomTo({ scale, offset }: Framing, wished: number, anchor: Point, image: Size, view: Size): Framing {
  const least = coverScale(image, view)
  const next = clamp(wished, least, least * MAX_ZOOM)
  const ratio = next / scale
  const moved = { x: anchor.x - (anchor.x - offset.x) * ratio, y: anchor.y - (anchor.y - offset.y) * ratio }
  return { scale: next, offset: clampOffset(moved, next, image, view) }
}

/** The visible part of the image, and the size in which it is saved. */
export function cropOf({ scale, offset }: Framing, image: Size, view: Size) {
  const x = Math.max(0, -offset.x / scale)
  const y = Math.max(0, -offset.y / scale)
  const width = Math.min(image.width - x, view.width / scale)
  const height = Math.min(image.height - y, view.height / scale)
  const outWidth = clamp(Math.round(width), 1, MAX_OUTPUT_WIDTH)
  return { x, y, width, height, outWidth, outHeight: Math.max(1, Math.round((outWidth * view.height) / view.width)) }
}
