/*
 * Checks the layout of the stars from its starting values to its end: spacing and size for a given
 * area, the first grid by type, and whether the simulation comes to rest. The last test feeds the
 * result of each step into the next, as an animation would, but without drawing.
 */
import { expect, test } from 'vitest'
import type { GraphEdge, GraphNode } from '@/services/GraphApi'
import {
  computeLayoutMetrics,
  linkStars,
  forceConfigForSpacing,
  gridLayoutByType,
  starRadius,
  stepForceLayout,
  type Rest,
} from './forces'

const star = (id: string, type = 'person'): GraphNode => ({ id, name: id, type })

// In the first two rows the scale equals spacing / 96, as in 36.08 / 96 = 0.376. With five stars
// it stays at 1, although 150 / 96 would be more.
test.each([
  [50, 366, 439, 36.08, 0.376],
  [80, 1000, 560, 53.24, 0.555],
  [5, 1000, 560, 150, 1],
  [9000, 366, 439, 34, 0.354],
])('%i stars on %i × %i stand %d apart', (count, width, height, spacing, scale) => {
  const metrics = computeLayoutMetrics(count, width, height)
  expect(metrics.spacing).toBeCloseTo(spacing, 1)
  expect(metrics.radiusScale).toBeCloseTo(scale, 2)
})

test('a star grows with its level and weight', () => {
  expect(starRadius(star('a'), 0.5)).toBe(14)
  expect(starRadius({ ...star('a'), level: 5, importance: 1 })).toBe(54)
})

test('each type begins in a cell of its own', () => {
  const types = ['person', 'place', 'person', 'event', 'person', 'event', 'person']
  // Three types share a grid of 2 × 2 cells, each 300 × 200. The four persons form a 2 × 2 grid in
  // the first cell, the only place is in the middle of the second, and the events begin the next
  // row. The result is grouped by type, not in the order of the input.
  const laid = gridLayoutByType(
    types.map((type, at) => star(String(at), type)),
    600,
    400,
  )
  expect(laid.map(({ type, x, y }) => [type, x, y])).toEqual([
    ['person', 75, 50],
    ['person', 225, 50],
    ['person', 75, 150],
    ['person', 225, 150],
    ['place', 450, 100],
    ['event', 75, 300],
    ['event', 225, 300],
  ])
})

const TYPES = ['person', 'interest', 'item', 'place', 'event', 'habit', 'skill', 'goal', 'value']

function layOut(count: number, width: number, height: number) {
  const nodes = gridLayoutByType(
    Array.from({ length: count }, (_, at) => star(String(at), TYPES[at % 9])),
    width,
    height,
  )
  // Each star is linked to the next one and to the ninth after it, which usually has the same
  // type. The modulo closes the ring, so 80 stars have 160 edges.
  const edges = nodes.flatMap((_, at): GraphEdge[] =>
    [1, 9].map((far) => ({ id: `${at} ${far}`, source: String(at), target: String((at + far) % count), strength: 1 })),
  )
  const config = forceConfigForSpacing(computeLayoutMetrics(count, width, height))
  const linked = linkStars(nodes, edges)
  return (rest: Rest) => stepForceLayout({ nodes, linked, width, height, config, ...rest })
}

test.each([
  [80, 366, 439],
  [120, 366, 439],
])('%i stars on %i × %i come to rest', (count, width, height) => {
  const step = layOut(count, width, height)
  let rest: Rest = { frozen: false, stillFrames: 0 }
  let frames = 0
  // The limit makes the test fail instead of running forever if the stars never freeze.
  while (!rest.frozen && frames < 6000) {
    rest = step(rest)
    frames += 1
  }
  expect(frames).toBeLessThan(6000)
})
