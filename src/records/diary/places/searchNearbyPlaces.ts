/*
 * Finds places around a position, first through the server's reverse geocoding and, if that yields
 * none, through the AMap search plug-in. Both ways produce `NearbyPlace` entries without doubles
 * and with the distance as a number or undefined. The server way ends in an empty list on failure,
 * whereas the map search rejects, so callers have to handle an error.
 */
import type { AMapScript } from './amap'
import { loadAMapScript } from './loadAMapScript'
import { reverseGeocode } from './reverseGeocode'
import { withTimeout } from './withTimeout'

export interface NearbyPlace {
  id: string
  name: string
  /** The street, or the category of the place, such as 咖啡厅. */
  address: string
  latitude: number
  longitude: number
  /** Metres. */
  distance?: number
}

/** The places around a position, to choose from. */
export async function searchNearbyPlaces(latitude: number, longitude: number, radius = 1_000): Promise<NearbyPlace[]> {
  // `radius` has no effect here; it only applies to the search on the map.
  const places = await serverNearbyPlaces(latitude, longitude)
  return places.length ? places : searchOnMap(latitude, longitude, radius)
}

async function serverNearbyPlaces(latitude: number, longitude: number): Promise<NearbyPlace[]> {
  // These places come without coordinates, so each one gets the position that was asked for. Of
  // the categories only the narrowest is kept: "风景名胜;景点" becomes "景点".
  const { pois } = await reverseGeocode(latitude, longitude)
  return withoutDoubles(
    pois.map(({ name, type = '', distance }, at) => ({
      id: `server-${at}-${name}`,
      name,
      address: type.split(';').filter(Boolean).at(-1) ?? '',
      latitude,
      longitude,
      distance: metres(distance),
    })),
  )
}

async function searchOnMap(latitude: number, longitude: number, radius: number): Promise<NearbyPlace[]> {
  const PlaceSearch = await loadPlaceSearch(await loadAMapScript())
  const searching = new Promise<NearbyPlace[]>((resolve, reject) => {
    const search = new PlaceSearch({ pageSize: 20, pageIndex: 1, extensions: 'all' })
    // AMap takes the longitude first. The default `{}` covers a callback without a result.
    search.searchNearBy('', [longitude, latitude], radius, (status, { poiList } = {}) => {
      // Finding nothing is a valid, empty result, not a failure.
      if (status !== 'complete' && status !== 'no_data') {
        reject(new Error('搜索附近地点失败'))
        return
      }
      const found = (poiList?.pois ?? []).flatMap(({ id, name = '', address = '', location, distance }) => {
        // A place without a name or finite coordinates couldn't be shown or chosen, so it is left
        // out.
        if (!name.trim() || !Number.isFinite(location?.lng) || !Number.isFinite(location?.lat)) return []
        // The address can be a list; an empty one becomes an empty text.
        const street = Array.isArray(address) ? address.join('') : address
        return [
          {
            id: id ?? `${name}|${street}`,
            name: name.trim(),
            address: street,
            latitude: location!.lat,
            longitude: location!.lng,
            distance: metres(distance),
          },
        ]
      })
      resolve(withoutDoubles(found))
    })
  })
  // The time limit covers the search alone, not the loading of the script and plug-in before it.
  return withTimeout(searching, 10_000, '搜索附近地点超时')
}

/** Some versions of the script load this plug-in only on request. */
async function loadPlaceSearch(AMap: AMapScript): Promise<NonNullable<AMapScript['PlaceSearch']>> {
  if (!AMap.PlaceSearch && AMap.plugin) await new Promise<void>((done) => AMap.plugin!('AMap.PlaceSearch', done))
  if (!AMap.PlaceSearch) throw new Error('高德地点搜索不可用')
  return AMap.PlaceSearch
}

function metres(distance: number | string | undefined): number | undefined {
  // `Number('')` is 0, so an empty text is excluded first; otherwise an unknown distance would
  // read as 0 metres. "12" becomes 12.
  const value = distance === undefined || distance === '' ? NaN : Number(distance)
  return Number.isFinite(value) ? value : undefined
}

/**
 * Keeps the first of several places with the same name and address, and the order. Equal names at
 * different addresses both stay.
 */
function withoutDoubles(places: NearbyPlace[]): NearbyPlace[] {
  const seen = new Set<string>()
  return places.filter(({ name, address }) => {
    const key = `${name}|${address}`
    // `add` returns the set, which is truthy, so a new key is recorded and kept in one step.
    return !seen.has(key) && seen.add(key)
  })
}
