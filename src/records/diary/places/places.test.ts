/*
 * Checks the rules for positions, place names, map zoom, error messages and marker HTML, mostly as
 * tables of input and expected result. The last test is the only one with timing: it replaces
 * `fetch` and releases the answers by hand, to watch the request limit and the sharing of results
 * between `reverseGeocode` and `searchNearbyPlaces`.
 */
import { LocationFailure } from './locateDevice'
import { locationErrorMessage } from './locationErrorMessage'
import { fitFootprintViewport } from './map/fitFootprintViewport'
import { placeTitle, type FootprintPoint } from './map/FootprintPoint'
import { markerHtml } from './map/markerHtml'
import { parseLatLngText, sanitizeLocationText } from './placeTexts'
import { reverseGeocode } from './reverseGeocode'
import { searchNearbyPlaces } from './searchNearbyPlaces'
import { wgs84ToGcj02 } from './wgs84ToGcj02'

// The first two rows are shifted by a few thousandths of a degree, while the last two must come
// back unchanged.
test.each([
  [39.908722, 116.397499, 39.910126, 116.403743],
  [31.230416, 121.473701, 31.228474, 121.478224],
  [35.68, 139.76, 35.68, 139.76],
  [30, 73.66, 30, 73.66],
])('%f, %f lies on the map at %f, %f', (latitude, longitude, shownLatitude, shownLongitude) => {
  const shown = wgs84ToGcj02({ latitude, longitude })
  expect(shown.latitude).toBeCloseTo(shownLatitude, 6)
  expect(shown.longitude).toBeCloseTo(shownLongitude, 6)
})

// In the first row 121.47 is above 90, so the numbers are swapped. In the third, swapping 91
// leaves 200 as the latitude, which is refused.
test.each([
  ['121.47, 31.23', { latitude: 31.23, longitude: 121.47 }],
  ['31.23，121.47', { latitude: 31.23, longitude: 121.47 }],
  ['91, 200', undefined],
  ['上海', undefined],
])('"%s" as a position', (text, position) => expect(parseLatLngText(text)).toEqual(position))

test('coordinates and placeholders are not names of places', () =>
  expect([' N/A ', '31.2,121.4', ' 西湖 ', null].map(sanitizeLocationText)).toEqual(['', '', '西湖', '']))

// Positions have the longitude first. One point has no extent, so its infinite zoom is capped at
// 16. The two cities give about 6.3, rounded down to 6. The country gives about 2.8 from the 294
// pixels between the margins, rounded down to 2 and raised to the minimum of 3.
test.each([
  ['one point', [[121.47, 31.23]], 16],
  [
    'Shanghai and Beijing',
    [
      [121.47, 31.23],
      [116.4, 39.91],
    ],
    6,
  ],
  [
    'a whole country',
    [
      [75, 39],
      [134, 48],
    ],
    3,
  ],
] as [string, [number, number][], number][])('%s fills the view', (_, points, zoom) =>
  expect(fitFootprintViewport(points, { width: 390, height: 700 })?.zoom).toBe(zoom),
)

test.each([
  ['1', 'User denied Geolocation', '请允许访问位置权限（系统设置 → 应用权限 → 位置）'],
  ['OS-PLUG-GLOC-0007', '', '请开启手机定位服务'],
  [undefined, '获取位置超时', '定位超时：手机暂时没有定位信号，请到窗边/户外重试，或手动填写地点'],
  [undefined, 'odd', '获取位置失败，请手动填写地点'],
])('failure %s "%s" says what can be done', (code, message, text) =>
  expect(locationErrorMessage(new LocationFailure(message, code))).toBe(text),
)

test('a place gets the name that most of its points have, and markers escape what the user wrote', () => {
  // Trimming joins the two spellings into a count of 2 against 1 for 外滩, and the missing name
  // isn't counted.
  const points = ['外滩', ' 滨江步道 ', '滨江步道', undefined].map(
    (locationName) => ({ locationName }) as FootprintPoint,
  )
  expect([placeTitle(points), placeTitle([])]).toEqual(['滨江步道', '足迹相册'])
  expect(markerHtml({ thumbnailUrl: '"><script>' })).not.toContain('<script>')
})

test('at most two places are looked up at the same time, and the same place only once', async () => {
  const asked: string[] = []
  // Holds the resolvers of open requests, so each stays pending until `say` answers the oldest
  // one.
  const answers: ((answer: Response) => void)[] = []
  vi.stubGlobal('fetch', (url: string) => {
    asked.push(new URL(url).search)
    return new Promise<Response>((resolve) => answers.push(resolve))
  })
  // Listed twice in the answer to check that doubles are removed. The third place has a list as
  // its type, which has to become an empty address.
  const poi = { name: '外滩', type: '风景名胜;景点', distance: '12' }
  const say = () => answers.shift()!(Response.json({ address: '上海市', pois: [poi, poi, { name: '码头', type: [] }] }))
  const first = reverseGeocode(31.2, 121.4)
  // Both latitudes round to 31.20000, so this call joins the request that is still running.
  const again = reverseGeocode(31.200000001, 121.4)
  const others = [reverseGeocode(31.3, 121.4), reverseGeocode(31.4, 121.4)]
  // The third position is waiting for a free slot, and its request goes out only after the first
  // answer.
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  say()
  expect(await first).toEqual(await again)
  await vi.waitFor(() => expect(asked).toHaveLength(3))
  say()
  say()
  await Promise.all(others)
  // Answered from the remembered result of the first position, so the list of requests below still
  // has three entries.
  expect(await searchNearbyPlaces(31.2, 121.4)).toMatchObject([
    { name: '外滩', address: '景点', distance: 12 },
    { name: '码头', address: '' },
  ])
  expect(asked).toEqual(['?lat=31.2&lng=121.4', '?lat=31.3&lng=121.4', '?lat=31.4&lng=121.4'])
})
