import { expect, it } from 'vitest'
import { moveThumb, nearestThumb } from './moveThumb'

const DAY = { min: 0, max: 24, step: 1 }

it.each([
  ['the start stops before the end', [6, 22], 0, 23, [21, 22]],
  ['the end stops after the start', [6, 22], 1, 2, [6, 7]],
  ['a thumb snaps to a step', [6, 22], 0, 8.6, [9, 22]],
  ['a value stays in the range', [6, 22], 1, 99, [6, 24]],
])('%s', (_, values, thumb, wanted, expected) => {
  expect(moveThumb(values, thumb, wanted, DAY)).toEqual(expected)
})

it('small steps give clean numbers', () => {
  expect(moveThumb([0], 0, 0.151, { min: 0, max: 1, step: 0.05 })).toEqual([0.15])
})

it('a press moves the nearer thumb, or the first one if both are equally near', () => {
  expect([5, 14, 15].map((at) => nearestThumb([6, 22], at))).toEqual([0, 0, 1])
})
