import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'
import type { AlbumDayGroup } from './albumDays'
import { placeAlbumDays, placesWithin } from './albumRows'

const dayOf = (startIndex: number, ...shapes: [number, number][]): AlbumDayGroup => ({
  label: `${startIndex}`,
  startIndex,
  photos: shapes.map(([width, height], at) => ({ id: `${startIndex + at}`, width, height }) as AlbumPhoto),
})
const HEADING = 30

test('the tile of a long screenshot is wide enough to see and to tap', () => {
  const [day] = placeAlbumDays([dayOf(0, [1080, 12_000])], { width: 404, gap: 24, heading: HEADING })
  expect(day!.photos[0]).toMatchObject({ width: 150, height: 300, photo: { height: 12_000 } })
})

test('photos fill rows of two, a single one is at most 300 px high, and only photos near the viewport are rendered', () => {
  const days = [dayOf(0, [300, 400]), dayOf(1, [400, 300], [400, 300], [400, 300], [400, 300], [800, 400])]
  const places = placeAlbumDays(days, { width: 404, gap: 24, heading: HEADING })
  expect(places[0]).toMatchObject({ top: 0, width: 225, height: HEADING + 300 })
  expect(places[1]).toMatchObject({ top: HEADING + 300 + 24, width: 404, height: HEADING + 150 + 4 + 150 + 4 + 202 })
  expect(places[1]!.photos.map(({ index, left, top }) => [index, left, top])).toEqual([
    [1, 0, 0],
    [2, 204, 0],
    [3, 0, 154],
    [4, 204, 154],
    [5, 0, 308],
  ])
  const begin = places[1]!.top + HEADING
  const near = { from: begin + 160, to: begin + 300 }
  const indexes = (calm: typeof near, anchorId?: string) =>
    placesWithin(places, HEADING, { near, calm, anchorId }).map(({ photos }) => photos.map(({ index }) => index))
  expect(indexes(near)).toEqual([[3, 4]])
  // The scroll position depends on this photo, so it is rendered wherever it is.
  expect(indexes(near, '0')).toEqual([[0], [3, 4]])
  // While the user scrolls fast past a day, only its empty block is rendered.
  expect(indexes({ from: 0, to: 100 })).toEqual([[]])
})
