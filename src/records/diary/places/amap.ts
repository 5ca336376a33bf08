/** Types for the parts of the map script that the app uses. */

/** Longitude first. */
export type LngLat = [number, number]

export interface AMapMarker {
  /**
   * Without a position, `FootprintMap` can't look for the nearest points and uses only the items
   * that the script reported.
   */
  getPosition(): { lng: number; lat: number } | undefined
  setContent(html: string): void
  on(event: 'click', listener: () => void): void
}

interface AMapPolyline {
  getPath(): unknown
}

export interface AMapMap {
  add(overlays: (AMapMarker | AMapPolyline)[]): void
  /**
   * `FootprintMap` also calls this with an empty list, when its points are drawn as a cluster.
   */
  remove(markers: AMapMarker[]): void
  /** `avoid`: the pixels to keep free above, below, left and right. */
  setFitView(overlays: AMapPolyline[], immediately: boolean, avoid: [number, number, number, number]): void
  /**
   * `FootprintMap` uses the size of the container instead when either side is 0.
   */
  getSize(): { width: number; height: number }
  /**
   * `duration` is in milliseconds and matters when `immediately` is false.
   */
  setZoomAndCenter(zoom: number, center: LngLat, immediately?: boolean, duration?: number): void
  destroy(): void
}

export interface ClusterItem {
  lnglat: LngLat
  /** The id of the point. */
  extData: string
}

/**
 * What the script passes to the render callbacks. Only the marker is certain, so `FootprintMap`
 * reads `clusterData`, then `data`, and otherwise picks points by their distance.
 */
interface ClusterMarker {
  marker: AMapMarker
  count?: number
  data?: ClusterItem[]
  clusterData?: ClusterItem[]
}

export interface AMapCluster {
  /**
   * Null takes the cluster and its markers off the map.
   */
  setMap(map: null): void
}

interface ClusterOptions {
  gridSize: number
  renderMarker: (drawn: ClusterMarker) => void
  renderClusterMarker: (drawn: ClusterMarker) => void
}

interface AMapPoi {
  id?: string
  name?: string
  address?: string | string[]
  location?: { lng: number; lat: number }
  distance?: number | string
}

/**
 * Each field may be missing, also inside `addressComponent`, so `shortAddressOf` gives them
 * defaults before it joins them.
 */
export interface AMapAddress {
  formattedAddress?: string
  pois?: AMapPoi[]
  addressComponent?: {
    province?: string
    city?: string
    district?: string
    township?: string
    street?: string
    streetNumber?: string
  }
}

export interface AMapScript {
  Map: new (
    container: HTMLElement,
    options: { zoom: number; center: LngLat; viewMode: '2D'; resizeEnable: boolean },
  ) => AMapMap
  Marker: new (options: { position: LngLat; anchor: 'center'; zIndex: number; content: string }) => AMapMarker
  Polyline: new (options: {
    path: LngLat[]
    strokeColor: string
    strokeWeight: number
    strokeOpacity: number
    lineJoin: 'round'
    showDir: boolean
  }) => AMapPolyline
  /**
   * A plug-in of the script, so it can be absent. `FootprintMap` then draws a marker for each
   * point.
   */
  MarkerCluster?: new (map: AMapMap, points: ClusterItem[], options: ClusterOptions) => AMapCluster
  Geocoder: new () => {
    /**
     * `answer` may be missing when the request fails. `askMap` accepts only the status `complete`
     * together with a `regeocode`.
     */
    getAddress(position: LngLat, done: (status: string, answer?: { regeocode?: AMapAddress }) => void): void
  }
  PlaceSearch?: new (options: { pageSize: number; pageIndex: number; extensions: 'all' }) => {
    searchNearBy(
      keyword: string,
      center: LngLat,
      radius: number,
      done: (status: string, answer?: { poiList?: { pois?: AMapPoi[] } }) => void,
    ): void
  }
  plugin?: (name: string, done: () => void) => void
}
