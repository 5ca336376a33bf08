import { plainDigits } from '@/core/text/readNumber'

export const CODE_LENGTH = 6

export const EMPTY_CODE: readonly string[] = Array.from({ length: CODE_LENGTH }, () => '')

/**
 * Applies the new value of a cell to the code, and returns which cell is focused next. A code that was pasted or
 * suggested fills the following cells, without its spaces and hyphens. Returns null if the value isn't a number.
 */
export function enterCode(cells: readonly string[], index: number, typed: string) {
  const own = cells[index]!
  const plain = plainDigits(typed).replace(/[\s-]/g, '')
  if (/\D/.test(plain) || (typed && !plain)) return null
  // If the old digit in the cell wasn't selected, the cell now contains two digits. Only the new one is kept.
  const value = own && plain.length === 2 ? plain.replace(own, '') : plain
  const digits = value.length > 1 ? value.split('').slice(0, CODE_LENGTH - index) : [value]
  return {
    cells: cells.map((cell, position) => digits[position - index] ?? cell),
    focus: value ? Math.min(index + digits.length, CODE_LENGTH - 1) : index,
  }
}
