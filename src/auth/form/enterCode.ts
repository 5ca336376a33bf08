import { plainDigits } from '@/core/text/readNumber'

export const CODE_LENGTH = 6

export const EMPTY_CODE: readonly string[] = Array.from({ length: CODE_LENGTH }, () => '')

/**
 * What a cell's new value makes of the code, and which cell comes next. A pasted or filled-in code
 * spreads over the cells that follow; anything but digits is refused.
 */
export function enterCode(cells: readonly string[], index: number, typed: string) {
  const value = plainDigits(typed)
  if (/\D/.test(value)) return null
  const digits = value.length > 1 ? value.split('').slice(0, CODE_LENGTH - index) : [value]
  return {
    cells: cells.map((cell, position) => digits[position - index] ?? cell),
    focus: value ? Math.min(index + digits.length, CODE_LENGTH - 1) : index,
  }
}
