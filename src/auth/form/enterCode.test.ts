import { EMPTY_CODE, enterCode } from './enterCode'

test.each<[string, string, string | undefined]>([
  ['', '１', '1'],
  ['', '123 456', '123456'],
  ['1', '12', '2'],
  ['1', '21', '2'],
  ['1', '11', '1'],
  ['1', ' ', undefined],
  ['', 'a', undefined],
])('a cell with "%s" that is changed to "%s" results in the code %s', (before, typed, code) => {
  const cells = EMPTY_CODE.map((cell, index) => (index ? cell : before))
  expect(enterCode(cells, 0, typed)?.cells.join('')).toBe(code)
})
