const NUMBER = /^[+-]?(\d+|\d{1,3}(,\d{3})+|(?=\.\d))(\.\d*)?(e[+-]?\d+)?$/i

/** Converts full-width digits and points, which Chinese keyboards write, to plain ones: "１２。５" becomes "12.5". */
export const plainDigits = (text: string): string =>
  text.replace(/[！-～]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0)).replace(/[。｡]/g, '.')

/**
 * Reads a number that the user has typed: "12。5" is 12.5 and "1,000" is a thousand. NaN for every other text, also for
 * an empty one.
 */
export function readNumber(text: string): number {
  const plain = plainDigits(text).trim()
  return NUMBER.test(plain) ? Number(plain.replaceAll(',', '')) : NaN
}

/** Undefined if the text isn't a whole number between `least` and `most`. */
export function readWholeNumber(text: string, least: number, most: number): number | undefined {
  const value = readNumber(text)
  return Number.isInteger(value) && value >= least && value <= most ? value : undefined
}

/** Whether the user has typed something that isn't a number. An empty field is allowed. */
export const isInvalidNumber = (text: string): boolean => text.trim() !== '' && Number.isNaN(readNumber(text))
