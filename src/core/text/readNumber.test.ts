import { expect, it } from 'vitest'
import { isInvalidNumber, readNumber, readWholeNumber } from './readNumber'

it.each([
  ['7.05', 7.05],
  ['0.05', 0.05],
  ['.5', 0.5],
  ['12.', 12],
  ['12。5', 12.5],
  ['１２．５', 12.5],
  ['－3', -3],
  ['1,000.05', 1000.05],
  ['1，000', 1000],
  [' 8 ', 8],
  ['1e-7', 1e-7],
])('%s is a number', (text, number) => {
  expect(readNumber(text)).toBe(number)
  expect(isInvalidNumber(text)).toBe(false)
})

it.each(['7,5', '1,00', '12kg', '1 2', '.', '-', '1.2.3', '0x10', '五', 'Infinity'])('%s is not a number', (text) => {
  expect(isInvalidNumber(text)).toBe(true)
})

it('an empty text is neither a number nor wrong input', () => {
  expect(readNumber(' ')).toBeNaN()
  expect(isInvalidNumber(' ')).toBe(false)
})

it('a whole number outside of its bounds is undefined', () => {
  expect(['1', '３１', '0', '32', '1.5', ''].map((text) => readWholeNumber(text, 1, 31))).toEqual([
    1,
    31,
    undefined,
    undefined,
    undefined,
    undefined,
  ])
})
