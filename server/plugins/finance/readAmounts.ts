/** Sums as people write them, in digits: 三十二块 · 两块五 · 一百二 · 1.2 万 · 12,000 */

const DIGITS = '零一二三四五六七八九'
const UNITS = { 十: 10, 百: 100, 千: 1000, 万: 10_000 }
const isUnit = (letter: string): letter is keyof typeof UNITS => letter in UNITS

const NEXT_UNIT: Partial<Record<string, string>> = { 百: '十', 千: '百', 万: '千' }

/** 一百二 is 120. */
export function valueOf(words: string): number {
  // 一百二 is 一百二十.
  const whole = words.replace(/([百千万])([一二两三四五六七八九])$/, (_, unit, digit) => unit + digit + NEXT_UNIT[unit])
  let [tenThousands, sum, digit] = [0, 0, 0]
  for (const letter of whole.replace(/两/g, '二'))
    if (!isUnit(letter)) digit = DIGITS.indexOf(letter)
    else {
      if (letter === '万') [tenThousands, sum] = [sum + digit, 0]
      else sum += (digit || 1) * UNITS[letter]
      digit = 0
    }
  return tenThousands * UNITS.万 + sum + digit
}

/** 一 alone counts things as often as money. */
const HAN = '[零一二两三四五六七八九十百千万]'
const HAN_SUM = new RegExp(
  `${HAN}{1,12}(?=\\s*[元块毛]|整(?!理))|${HAN}{2,12}(?=\\s*了?(?:[，。,；;、！!~\\n]|$|到[账帐手]|进账|的(?:货|定金|押金|红包|单子?)))`,
  'g',
)

export const inDigits = (text: string): string =>
  text
    .replace(/(?<=(?<![\d.])\d{1,3})[,，](?=\d{3}(?!\d))/g, '')
    .replace(HAN_SUM, (words) => String(valueOf(words)))
    .replace(/(\d+(?:\.\d+)?)\s*万(\d?)(?!\d)/g, (_, sum, more) => String(Math.round(sum * 10_000) + more * 1000))
    // 3块一支 is no 3.1.
    .replace(
      /(\d+)\s*[块元]\s*([1-9一二三四五六七八九])[毛角]?(?![\d.十百个支斤只件张本双盒瓶条包碗袋箱把根朵串份杯次天位套])/g,
      (_, yuan, jiao) => `${yuan}.${Number(jiao) || DIGITS.indexOf(jiao)}元`,
    )
    .replace(/(?<![\d.])(\d)\s*[毛角]钱?/g, '0.$1元')

const NUMBER = /\d+(?:\.\d+)?|[零一二两三四五六七八九十百千万]{2,12}/g
const IS_MONEY = /^\s*(?:元|块|毛|多?[块元])/
const IS_COUNT = /^\s*(?:[个件双次斤两只张条盒瓶包袋箱顿天点号月年岁人位]|小时|分钟|公里)/

/** The one number of a text that can be its sum: 一百香火钱 · 三双袜子9.9包邮 */
export function sumIn(text: string): number | undefined {
  const found = [...inDigits(text).matchAll(NUMBER)].map(({ 0: words, index, input }) => ({
    sum: /\d/.test(words) ? Number(words) : /[十百千万]/.test(words) ? valueOf(words) : 0,
    behind: input.slice(index + words.length),
  }))
  const sums = found.filter(({ sum, behind }) => sum && !IS_COUNT.test(behind))
  return (sums.find(({ behind }) => IS_MONEY.test(behind)) ?? sums.at(-1))?.sum
}
