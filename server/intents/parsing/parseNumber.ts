const DIGITS = '零一二三四五六七八九'
const UNITS: Partial<Record<string, number>> = { 十: 10, 百: 100, 千: 1000, 万: 10_000 }

/** Matches the number in expressions such as 三天, 15分钟 and 十二月. */
export const NUMBER = '\\d{1,3}(?:\\.\\d)?|[一二三四五六七八九]?十[一二三四五六七八九]?|[一二两三四五六七八九]'

/** Reads a number in digits or in Chinese: 12 · 十二 · 两 · 一万三千 · 一百二 */
export function parseNumber(word: string): number {
  if (/^\d/.test(word)) return Number(word)
  let [sum, digit] = [0, 0]
  for (const letter of word.replace(/[两俩]/g, '二')) {
    const unit = UNITS[letter]
    if (!unit) digit = DIGITS.indexOf(letter)
    else {
      sum = letter === '万' ? (sum + digit) * unit : sum + (digit || 1) * unit
      digit = 0
    }
  }
  // The last digit of 一百二 (120) means tens.
  return sum + (digit * (UNITS[word.at(-2) ?? ''] ?? 10)) / 10
}
