import { drawnValues, formatChartNumber, scaleOf, slicePath, toSlices } from './chartFigures'

test.each([
  [1200, '1200'],
  [3.14159, '3.1'],
  [1.96, '2.0'],
  [NaN, '0'],
])('%d is shown as %s', (value, text) => expect(formatChartNumber(value)).toBe(text))

test('missing and negative values are drawn as zero, and the scale is never zero', () => {
  expect(drawnValues(['一', '二', '三'], [4, -2])).toEqual([4, 0, 0])
  expect([scaleOf([-3, 0]), scaleOf([2, 5]), scaleOf()]).toEqual([1, 5, 1])
})

test('slices begin at the top and go clockwise; a single one is a full circle', () => {
  expect(toSlices(['甲', '乙', '丙'], [1, 1, 1]).map(({ percent, from }) => [percent, from])).toEqual([
    [33, -90],
    [33, 30],
    [33, 150],
  ])
  const alone = toSlices(['甲', '乙', '丙'], [0, -3, 5])
  expect(alone).toEqual([{ label: '丙', value: 5, percent: 100, from: -90, to: 270 }])
  expect(slicePath(alone[0]!).match(/A/g)).toHaveLength(2)
  expect(slicePath({ from: -90, to: 180 })).toContain(' 0 1 1 ')
})
