const NUMBER = /^[+-]?(\d+|\d{1,3}(,\d{3})+|(?=\.\d))(\.\d*)?(e[+-]?\d+)?$/i

/** Digits and points as a Chinese keyboard writes them, in their plain form: "１２。５" is "12.5". */
export const plainDigits = (text: string): string =>
  text.replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0)).replace(/[。｡]/g, '.')

/** What a typed text says as a number: "12。5" is 12.5 and "1,000" a thousand. NaN for all else, also for nothing. */
export function readNumber(text: string): number {
  const plain = plainDigits(text).trim()
  return NUMBER.test(plain) ? Number(plain.replaceAll(',', '')) : NaN
}

/** Nothing for what is no whole number within the bounds. */
export function readWholeNumber(text: string, least: number, most: number): number | undefined {
  const value = readNumber(text)
  return Number.isInteger(value) && value >= least && value <= most ? value : undefined
}

/** Something stands there, and it is no number. An emptied field is none of these. */
export const isNoNumber = (text: string): boolean => text.trim() !== '' && Number.isNaN(readNumber(text))
