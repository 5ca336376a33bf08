/*
 * Draws footprints on the map and reports which of them the user taps. `show` replaces the
 * previous points: it indexes the new ones by id and lets the script cluster them, or draws single
 * markers if that fails. Both ways end in `draw`, which records the points behind each marker for
 * the click listener to read. The view is fitted to the points once; after that only `focus` moves
 * it. `destroy` has to be the last call.
 */
import { appLogger } from '@/core/log/appLogger'
import type { AMapCluster, AMapMap, AMapMarker, AMapScript, ClusterItem, LngLat } from '../amap'
import type { Position } from '../placeTexts'
import { wgs84ToGcj02 } from '../wgs84ToGcj02'
import { fitFootprintViewport, type Viewport } from './fitFootprintViewport'
import type { FootprintPoint } from './FootprintPoint'
import { markerHtml } from './markerHtml'

const GRID_PX = 80
const MOVE_MS = 600
const FOCUS_ZOOM = 15
/**
 * One tap may cause two click events, one from the marker and one from its cluster. The second one within this time is
 * ignored.
 */
const SAME_TAP_MS = 400
/**
 * The first try is immediate and each further one waits for an animation frame. After the tenth,
 * the map keeps its start view until the next `show` or `focus`.
 */
const MAX_FITS = 10

export type SelectPoints = (points: readonly FootprintPoint[]) => void

/** Puts points on a map, those that lie close together as one marker. */
export class FootprintMap {
  private readonly map: AMapMap
  private cluster: AMapCluster | undefined
  private markers: AMapMarker[] = []
  /**
   * `points` and `places` have the same keys. `places` holds the converted coordinates that the
   * map uses, while the points keep their own.
   */
  private points = new Map<string, FootprintPoint>()
  private places = new Map<string, LngLat>()
  /** The points that each marker represents. They change when the map's script reuses a marker. */
  private readonly members = new WeakMap<AMapMarker, readonly FootprintPoint[]>()
  private selectedAt = 0
  /** The map has been positioned once, so new points no longer move it. */
  private isPlaced = false
  /**
   * The frame of a waiting `fit`. Cancelling 0 or a frame that has already run does nothing.
   */
  private frame = 0

  constructor(
    private readonly script: AMapScript,
    private readonly container: HTMLElement,
    private readonly onSelect: SelectPoints,
  ) {
    const start = { zoom: 4, center: [104.2, 35.9] as LngLat }
    this.map = new script.Map(container, { ...start, viewMode: '2D', resizeEnable: true })
  }

  show(points: readonly FootprintPoint[]): void {
    this.clear()
    this.points = new Map(points.map((point) => [point.id, point]))
    this.places = new Map(points.map((point) => [point.id, toLngLat(point)]))
    // An empty list leaves `isPlaced` as it is, so the first points that come later can still
    // position the map.
    if (!points.length) return
    try {
      // A missing plug-in and an error from the cluster's constructor both lead to single markers.
      this.showCluster()
    } catch (failure) {
      appLogger.warn('[Map] MarkerCluster 不可用，回退为直接打点', { error: String(failure) })
      this.showMarkers(points)
    }
    if (!this.isPlaced) this.fit()
  }

  /** Shows where the user is. */
  focus(position: Position): void {
    this.place({ zoom: FOCUS_ZOOM, center: toLngLat(position) })
  }

  destroy(): void {
    cancelAnimationFrame(this.frame)
    this.clear()
    this.map.destroy()
  }

  private clear(): void {
    this.cluster?.setMap(null)
    this.cluster = undefined
    this.map.remove(this.markers)
    this.markers = []
  }

  private showCluster(): void {
    const { MarkerCluster } = this.script
    if (!MarkerCluster) throw new Error('The script has no clusters')
    // The script only gets the id of each point, and `membersAt` uses it to find the point again.
    const items = [...this.places].map(([id, lnglat]): ClusterItem => ({ lnglat, extData: id }))
    this.cluster = new MarkerCluster(this.map, items, {
      gridSize: GRID_PX,
      renderMarker: ({ marker, data }) => {
        // The count 1 makes `membersAt` choose the nearest point if the script reports no item.
        const members = this.membersAt(marker, data, 1)
        this.draw(marker, members, markerHtml(members[0] ?? {}))
      },
      renderClusterMarker: ({ marker, clusterData, data, count = 0 }) => {
        // If the script gives no count either, 0 accepts whatever items were reported, even none.
        const members = this.membersAt(marker, clusterData ?? data, count)
        // The first member with a picture represents the cluster. If none has one, the marker is
        // drawn from an empty point, with just the number.
        const pictured = members.find(({ thumbnailUrl }) => thumbnailUrl)
        this.draw(marker, members, markerHtml(pictured ?? {}, members.length || count))
      },
    })
  }

  private showMarkers(points: readonly FootprintPoint[]): void {
    this.markers = points.map((point) => {
      const options = { position: this.places.get(point.id)!, anchor: 'center', zIndex: 10 } as const
      const marker = new this.script.Marker({ ...options, content: markerHtml(point) })
      this.draw(marker, [point])
      return marker
    })
    this.map.add(this.markers)
  }

  private draw(marker: AMapMarker, members: readonly FootprintPoint[], html?: string): void {
    if (html) marker.setContent(html)
    // Checked before `set` below, so each marker gets one listener however often the script
    // redraws it. The listener looks up the members at the time of the click and so selects the
    // current ones.
    if (!this.members.has(marker)) marker.on('click', () => this.select(this.members.get(marker) ?? []))
    this.members.set(marker, members)
  }

  /** Some versions of the script don't report which items a cluster contains. The nearest points are used then. */
  private membersAt(marker: AMapMarker, items: readonly ClusterItem[] = [], count: number): FootprintPoint[] {
    // Ids that are no longer in `points` are dropped.
    const named = items.flatMap(({ extData }) => this.points.get(extData) ?? [])
    const position = marker.getPosition()
    // If a cluster of 5 reports only 3 known items, those are set aside and the 5 nearest points
    // are taken.
    if (named.length >= count || !position) return named
    const distance = ({ id }: FootprintPoint) => {
      const [lng, lat] = this.places.get(id)!
      // Compares degrees in the map's coordinates, the same as the marker's position. The square
      // root is left out because only the order counts.
      return (lng - position.lng) ** 2 + (lat - position.lat) ** 2
    }
    return [...this.points.values()].sort((one, other) => distance(one) - distance(other)).slice(0, count)
  }

  private select(points: readonly FootprintPoint[]): void {
    const now = performance.now()
    // With a selection at 1000 ms, a click at 1300 is ignored and one at 1400 counts. Ignored
    // clicks don't extend the time, because `selectedAt` is only set below.
    if (!points.length || now - this.selectedAt < SAME_TAP_MS) return
    this.selectedAt = now
    this.onSelect(points)
  }

  /**
   * While the map has no size yet, the container's size is used. If that gives no viewport either,
   * the next frame tries again.
   */
  private fit(attempt = 1): void {
    const size = this.map.getSize()
    const { clientWidth, clientHeight } = this.container
    const shown = size.width > 0 && size.height > 0 ? size : { width: clientWidth, height: clientHeight }
    const viewport = fitFootprintViewport([...this.places.values()], shown)
    if (viewport) this.place(viewport)
    else if (attempt < MAX_FITS) this.frame = requestAnimationFrame(() => this.fit(attempt + 1))
  }

  private place({ zoom, center }: Viewport): void {
    // Also set by `focus`, so points that are shown afterwards don't move the map away from the
    // user's position.
    this.isPlaced = true
    // A pending `fit` still waits for the map's size, and would replace this position.
    cancelAnimationFrame(this.frame)
    this.map.setZoomAndCenter(zoom, center, false, MOVE_MS)
  }
}

/**
 * Converts the position for the map and puts the longitude first.
 */
function toLngLat(position: Position): LngLat {
  const { longitude, latitude } = wgs84ToGcj02(position)
  return [longitude, latitude]
}
