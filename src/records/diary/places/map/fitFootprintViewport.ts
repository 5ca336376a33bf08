import type { LngLat } from '../amap'

const MARGIN_PX = 48
const TILE_PX = 256
const MIN_ZOOM = 3
const MAX_ZOOM = 16
/** Web maps end at this latitude, because their projection would be infinitely high at the poles. */
const MAX_LATITUDE = 85.05112878

export interface Viewport {
  zoom: number
  center: LngLat
}

/** The closest view that shows all points. Undefined without points, or before the map has a size. */
export function fitFootprintViewport(
  positions: readonly LngLat[],
  { width, height }: { width: number; height: number },
): Viewport | undefined {
  const valid = positions.filter(([lng, lat]) => Math.abs(lng) <= 180 && Math.abs(lat) <= 90)
  if (!valid.length || !(width > 0) || !(height > 0)) return undefined
  const projected = valid.map(project)
  const [left, right] = range(projected.map(([x]) => x))
  const [top, bottom] = range(projected.map(([, y]) => y))
  const zoomFor = (pixels: number, extent: number) =>
    Math.log2(Math.max(pixels - 2 * MARGIN_PX, 1) / (TILE_PX * extent))
  const zoom = Math.floor(Math.min(zoomFor(width, right - left), zoomFor(height, bottom - top)))
  return {
    zoom: Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom)),
    center: unproject([(left + right) / 2, (top + bottom) / 2]),
  }
}

const range = (values: readonly number[]): [number, number] => [Math.min(...values), Math.max(...values)]

/** Projects a position onto a square with sides of 1, as web maps do. */
function project([lng, lat]: LngLat): LngLat {
  const latitude = (Math.min(MAX_LATITUDE, Math.max(-MAX_LATITUDE, lat)) * Math.PI) / 180
  return [(lng + 180) / 360, (1 - Math.log(Math.tan(latitude) + 1 / Math.cos(latitude)) / Math.PI) / 2]
}

const unproject = ([x, y]: LngLat): LngLat => [
  x * 360 - 180,
  (Math.atan(Math.sinh(Math.PI - 2 * Math.PI * y)) * 180) / Math.PI,
]
