/**
 * Pictures that are drawn once and then copied. Creating a gradient for each star would take most of a frame's time.
 */

type Paint = (brush: CanvasRenderingContext2D, radius: number) => void

/**
 * The radius of the cached pictures in px. A star that is drawn larger, because the user has zoomed in, is slightly
 * blurred.
 */
const RADIUS = 64
const MAX_CACHED = 200
const cachedPictures = new Map<string, HTMLCanvasElement>()

interface Spot {
  x: number
  y: number
  radius: number
}

/** `look` is the cache key and must name everything that `paint` depends on. `paint` draws around the origin. */
export function drawCached(brush: CanvasRenderingContext2D, look: string, { x, y, radius }: Spot, paint: Paint): void {
  let picture = cachedPictures.get(look)
  if (!picture) {
    if (cachedPictures.size >= MAX_CACHED) cachedPictures.clear()
    picture = document.createElement('canvas')
    picture.width = picture.height = 2 * RADIUS
    const own = picture.getContext('2d')
    own?.translate(RADIUS, RADIUS)
    if (own) paint(own, RADIUS)
    cachedPictures.set(look, picture)
  }
  brush.drawImage(picture, x - radius, y - radius, 2 * radius, 2 * radius)
}
