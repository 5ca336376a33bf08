const DIGITS = '零一二三四五六七八九'

/** Up to 99: 12, 十二, 两 */
export function readNumber(word: string): number {
  if (/^\d/.test(word)) return Number(word)
  const [tens = '', ones = ''] = word.includes('十') ? word.split('十') : ['零', word.replace('两', '二')]
  return (tens ? DIGITS.indexOf(tens) : 1) * 10 + (ones ? DIGITS.indexOf(ones) : 0)
}
