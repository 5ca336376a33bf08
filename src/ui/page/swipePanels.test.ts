import { expect, it } from 'vitest'
import { clampPanelDrag, panelTransform, settlePanel, swipeDirection } from './swipePanels'

it.each([
  [5, 5, undefined],
  [9, 9, 'vertical'],
  [10, 9, 'horizontal'],
  [-10, 0, 'horizontal'],
])('reads a move by %i, %i as %s', (dx, dy, direction) => expect(swipeDirection(dx, dy)).toBe(direction))

const middle = { width: 360, panel: 1, panelCount: 3 }

it.each([
  ['slow and short', { offset: -60, velocity: -0.15 }, 1],
  ['a flick', { offset: -60, velocity: -0.6 }, 2],
  ['over a quarter of the way', { offset: 100, velocity: 0.25 }, 0],
])('settles a drag that is %s', (_, drag, panel) => expect(settlePanel({ ...middle, ...drag })).toBe(panel))

it('the first panel can only be dragged towards the second one', () => {
  const first = { ...middle, panel: 0 }
  expect(clampPanelDrag({ ...first, deltaX: 200 })).toBe(0)
  expect(clampPanelDrag({ ...first, deltaX: -500 })).toBe(-360)
  expect(clampPanelDrag({ ...first, width: 0, deltaX: -200 })).toBe(0)
  expect(settlePanel({ ...first, offset: 0, velocity: 2 })).toBe(0)
})

it('moves a strip by whole panels and whole pixels', () => {
  expect([panelTransform(2, 0), panelTransform(0, 12.4), panelTransform(1, -7.6), panelTransform(0, 0)]).toEqual([
    'translateX(-200%)',
    'translateX(12px)',
    'translateX(calc(-100% + -8px))',
    'translateX(0%)',
  ])
})
