/*
 * Checks how many stars a sky gets and how they move in one step.
 */
import { expect, test } from 'vitest'
import { makeStars, measureSky, moveStars } from './starfield'

// 50 × 51 is 2550 pixels, less than the 2600 for one star.
test.each([
  [366, 439, 61],
  [1000, 560, 215],
  [1920, 1080, 260],
  [50, 51, 0],
])('a sky of %i × %i has %i stars', (width, height, count) =>
  expect(makeStars(measureSky(width, height))).toHaveLength(count),
)

test('after a delayed frame stars do not jump, and a star that leaves the sky restarts near the middle', () => {
  const sky = measureSky(800, 600)
  const [near, leaving] = makeStars(sky)
  Object.assign(near!, { dist: 100, speed: 0.2 })
  Object.assign(leaving!, { dist: sky.maxDist, speed: 0.2 })
  // Two seconds count as 0.05, which is 3 frames: 100 + 3 × 0.2 = 100.6.
  moveStars([near!, leaving!], sky, 2)
  expect(near!.dist).toBeCloseTo(100.6)
  expect(leaving!.dist).toBeLessThanOrEqual(sky.emitRadius)
})
