import { plainDigits } from '@/core/text/readNumber'

export const CODE_LENGTH = 6

export const EMPTY_CODE: readonly string[] = Array.from({ length: CODE_LENGTH }, () => '')

/**
 * What a cell's new value makes of the code, and which cell comes next. A pasted or filled-in code spreads over the cells
 * that follow, without the blanks that stood in it; anything but digits is refused.
 */
export function enterCode(cells: readonly string[], index: number, typed: string) {
  const own = cells[index]!
  const plain = plainDigits(typed).replace(/[\s-]/g, '')
  if (/\D/.test(plain) || (typed && !plain)) return null
  // Typed beside the old digit, which a second click into the cell leaves unselected, a new one takes its place.
  const value = own && plain.length === 2 ? plain.replace(own, '') : plain
  const digits = value.length > 1 ? value.split('').slice(0, CODE_LENGTH - index) : [value]
  return {
    cells: cells.map((cell, position) => digits[position - index] ?? cell),
    focus: value ? Math.min(index + digits.length, CODE_LENGTH - 1) : index,
  }
}
