/** The names of places, and the user's diaries and photos on the map. */
import { readFile } from 'node:fs/promises'
import { Hono } from 'hono'
import { describeMedia, mediaOf } from '../media.ts'
import { listDiaries } from '../resources/diaries.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/** A few well-known places. A real server would ask a map service. */
const PLACES = [
  ['上海市黄浦区', '外滩', '风景名胜;景点', 31.2397, 121.4903],
  ['上海市黄浦区', '人民广场', '风景名胜;公园广场', 31.2304, 121.4737],
  ['上海市浦东新区', '世纪公园', '风景名胜;公园广场', 31.2191, 121.5515],
  ['上海市浦东新区', '滨江步道', '体育休闲服务;步道', 31.2352, 121.4998],
  ['北京市东城区', '故宫博物院', '科教文化服务;博物馆', 39.9163, 116.3972],
  ['北京市朝阳区', '奥林匹克森林公园', '风景名胜;公园广场', 40.0166, 116.3917],
  ['杭州市西湖区', '西湖', '风景名胜;景点', 30.2431, 120.1501],
  ['广州市海珠区', '广州塔', '风景名胜;景点', 23.1065, 113.3245],
  ['深圳市福田区', '莲花山公园', '风景名胜;公园广场', 22.5546, 114.0588],
  ['成都市青羊区', '人民公园', '风景名胜;公园广场', 30.6573, 104.0563],
] as const

const KILOMETRES_A_DEGREE = 111.2
const NEARBY_METRES = 3_000
const THERE_METRES = 500

/** The distance between a position and a place, exact enough within a city. */
function metresBetween(lat: number, lng: number, [, , , placeLat, placeLng]: (typeof PLACES)[number]): number {
  const east = (lng - placeLng) * Math.cos((lat * Math.PI) / 180)
  return Math.round(Math.hypot(lat - placeLat, east) * KILOMETRES_A_DEGREE * 1_000)
}

/** The position of a diary that only has the name of a place. */
function placeNamed(name: string | null | undefined): Placed {
  const known = name && PLACES.find(([district, place]) => name.includes(place) || name === district)
  return known ? { latitude: known[3], longitude: known[4] } : {}
}

/** The known places nearby, the nearest first. */
const placesNear = (latitude: unknown, longitude: unknown) =>
  PLACES.map((place) => {
    const [district, name, type] = place
    return { name, type, address: district + name, distance: metresBetween(Number(latitude), Number(longitude), place) }
  })
    .filter(({ distance }) => distance <= NEARBY_METRES)
    .sort((one, other) => one.distance - other.distance)

/** The known place that is nearest to this position, if it is at most 500 metres away. */
export const placeAt = (latitude: unknown, longitude: unknown) =>
  placesNear(latitude, longitude).find(({ distance }) => distance <= THERE_METRES)

/** These routes work without a sign-in, because the script of the map has no token. */
export function openPlaceRoutes() {
  const routes = new Hono()
  routes.get('/geocode/reverse', (c) => {
    const { lat, lng } = c.req.query()
    return c.json({
      address: placeAt(lat, lng)?.address ?? '',
      pois: placesNear(lat, lng).map(({ name, type, distance }) => ({ name, type, distance })),
    })
  })
  routes.get('/map/sdk.js', async (c) => {
    const script = await readFile(new URL('./mapStandIn.js', import.meta.url), 'utf8')
    // The script is cached for a day, so that the map also opens offline and shows the stored diaries and photos.
    const headers = { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'max-age=86400' }
    return c.body(script, 200, headers)
  })
  return routes
}

export function placeRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  routes.get('/map/points', (c) => {
    const { userId } = c.var
    const files = mediaOf(world)
    const diaries = listDiaries(world, userId).flatMap((diary) => {
      const { id, date, content, location, imageIds } = diary
      const place = placeOf(diary.latitude ? diary : placeNamed(location))
      if (!place) return []
      const picture = files.find(userId, imageIds[0] ?? '')
      const title = content
        .replace(/[#*>`]/g, '')
        .trim()
        .slice(0, 40)
      const thumbnailUrl = picture && describeMedia(world, c, picture).thumbnailUrl
      return { ...place, id, type: 'diary', date, title, thumbnailUrl, locationName: location }
    })
    const photos = files.all(userId).flatMap((photo) => {
      const place = photo.type === 'image' && !photo.deletedAt && placeOf(photo)
      if (!place) return []
      const { id, shotAt, createdAt, aiDescription: title, locationName } = photo
      const { url, thumbnailUrl } = describeMedia(world, c, photo)
      const date = shotAt ? new Date(shotAt).toISOString() : createdAt
      return { ...place, id, type: 'image', date, title, url, thumbnailUrl, locationName }
    })
    return c.json({ points: [...diaries, ...photos] })
  })
  return routes
}

interface Placed {
  latitude?: unknown
  longitude?: unknown
}

const numberOf = (value: unknown): number | null => {
  const number = value === null || value === undefined || value === '' ? NaN : Number(value)
  return Number.isFinite(number) ? number : null
}

function placeOf(placed: Placed) {
  const [latitude, longitude] = [numberOf(placed.latitude), numberOf(placed.longitude)]
  return latitude === null || longitude === null ? undefined : { latitude, longitude }
}
