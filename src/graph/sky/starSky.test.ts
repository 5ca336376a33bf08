/*
 * Tests the calculations behind the sky without rendering anything: initial positions, merging of
 * relations, arrangement around a selected star, nearest distances, coming to rest, and the choice
 * of labels. Most tests build a sky from small graphs made with the helpers below, while those for
 * distances and labels pass hand-made points and stars.
 */
import { expect, test } from 'vitest'
import type { GraphEdge, GraphNode } from '@/services/GraphApi'
import { buildStarSky, focusStarSky, nearestDistances, pickStarLabels, relaxSky, type SkyStar } from './starSky'

/**
 * The name equals the id, so the length of an id decides how much room its label needs.
 */
const star = (id: string, type = 'person'): GraphNode => ({ id, name: id, type })
const edge = (source: string, target: string): GraphEdge => ({
  id: `${source}-${target}`,
  source,
  target,
  strength: 1,
})
const byId = (stars: readonly SkyStar[], id: string) => stars.find((each) => each.id === id)!

test.each([
  ['star-1', 625.421, 135.136],
  ['岚汐', 691.076, 182.011],
])('a person with the id %s has the same initial position on every device', (id, x, y) => {
  const [only] = buildStarSky([star(id)], []).stars
  expect(only!.x).toBeCloseTo(x, 3)
  expect(only!.y).toBeCloseTo(y, 3)
})

test('two relations between the same stars count once, and invalid ones are ignored', () => {
  // The first two have the same pair of ends, so the later one replaces the earlier. The third
  // links a star to itself, and the last names a star that isn't there.
  const edges = [edge('a', 'b'), { ...edge('b', 'a'), id: 'later' }, edge('a', 'a'), edge('a', 'gone')]
  const sky = buildStarSky([star('b'), star('a', 'unheard-of')], edges)
  expect(sky.edges.map(({ id }) => id)).toEqual(['later'])
  expect(sky.stars.map(({ id, connections, domain }) => [id, connections, domain])).toEqual([
    ['a', 1, '生活'],
    ['b', 1, '关系'],
  ])
})

test('a selected star of another domain keeps its position, and its related stars are placed around it', () => {
  const nodes = [star('a'), star('b'), star('place', 'place'), star('habit', 'habit'), star('far', 'value')]
  const sky = buildStarSky(nodes, [edge('a', 'place'), edge('place', 'habit')])
  const placed = focusStarSky(sky, '关系', undefined)
  // "a" has one relation and is placed first, but the result is reversed. The stars with the most
  // relations thus come last, and SVG paints later elements on top.
  expect(placed.stars.map(({ id }) => id)).toEqual(['b', 'a'])
  const near = focusStarSky(sky, '关系', { id: 'place', x: 700, y: 200 })
  expect(near.stars.map(({ id }) => id)).toEqual(['b', 'a', 'habit', 'place'])
  expect(byId(near.stars, 'place')).toMatchObject({ x: 700, y: 200 })
  // Selecting a star must not move the stars of the open domain.
  expect(byId(near.stars, 'a')).toMatchObject({ x: byId(placed.stars, 'a').x })
  expect(near.edges).toHaveLength(2)
})

test('the nearest star is found on either side, also among stars with the same x', () => {
  const points = [
    { x: 0, y: 0 },
    { x: 1, y: 90 },
    { x: 5, y: 3 },
    { x: 5, y: 95 },
    { x: 60, y: 3 },
  ]
  const distances = nearestDistances(points)
  // Compares all pairs as a reference. For (5, 3) the nearest is (0, 0), about 5.83 away, and not
  // the star with the same x, which is 92 away.
  const expected = points.map((point) =>
    Math.min(...points.filter((other) => other !== point).map(({ x, y }) => Math.hypot(x - point.x, y - point.y))),
  )
  points.forEach((point, at) => expect(distances.get(point)).toBeCloseTo(expected[at]!))
})

test('the stars of the overview come to rest', () => {
  const nodes = Array.from({ length: 60 }, (_, at) => star(`s${at}`, ['person', 'habit', 'goal'][at % 3]))
  // A step of 3 leads to a star of the same type, so each relation stays within one domain.
  const edges = nodes.map(({ id }, at) => edge(id, nodes[(at + 3) % 60]!.id))
  const sky = buildStarSky(nodes, edges)
  let steps = 0
  while (!relaxSky(sky) && steps < 900) steps += 1
  expect(steps).toBeLessThan(900)
})

test('names do not overlap, and the selected star has priority', () => {
  const at = (id: string, x: number, connections: number) => ({ ...star(id), x, y: 100, connections }) as SkyStar
  const shown = [at('aa', 100, 5), at('bb', 110, 9), at('cc', 200, 1)]
  // "bb" has the most relations and comes first. Two names of two letters need more than 5 × 4 + 8
  // = 28 units between them: "aa" is 10 away and is left out, "cc" is 90 away and fits.
  expect([...pickStarLabels(shown, [])]).toEqual(['bb', 'cc'])
  expect([...pickStarLabels(shown, [edge('aa', 'bb')], 'aa')]).toEqual(['aa'])
})
