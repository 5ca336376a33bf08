/** Finds amounts of money as people write them: 26 · 32.5 · 三十二块 · 两块五 · 一百二 · 1.2 万 · 12,000 */
import { parseNumber } from '../../intents/parsing/parseNumber.ts'

const DIGIT = '[一二两三四五六七八九]'
/**
 * Matches numbers in Chinese characters from ten on. Smaller ones aren't matched, because they may be part of any word.
 */
const NUMERAL = `(?:${DIGIT}?十|${DIGIT}[百千万])[零一二两三四五六七八九十百千万]*`
/** Matches what follows a number that isn't an amount: 三斤 · 12:30 · 2026-03-08. Doesn't match 498日元. */
const COUNTED =
  '[\\d.:：%％]|[-/]\\d|\\s*(?![日台][元币])(?:[个件双次斤两只张条盒瓶袋箱顿天点号年岁人位月日周杯碗份支根串桶罐本台头节趟单度折米楼层寸分]|包(?!邮)|小时|公里|星期|礼拜)'

type Form = readonly [written: RegExp, plain: (...groups: string[]) => string]

/** Removes commas and spaces that don't end a clause: 12,000 · 买了个 59 元的插座 */
const JOINED: readonly Form[] = [
  [/(?<=(?<!\d)\d{1,3})[,，](?=\d{3}(?!\d))/g, () => ''],
  [/(?<=\p{Script=Han}) ([\d.]+) (?=\p{Script=Han})/gu, (_, number) => number!],
]
/** Rewrites amounts to the form 32元. Each step needs the results of the steps before it. */
const PLAIN: readonly Form[] = [
  ...JOINED,
  // 三十二 · 一百二
  [new RegExp(NUMERAL, 'g'), (words) => String(parseNumber(words!))],
  // 两块钱 and 两块五 are amounts, but 两块豆腐 means two pieces.
  [
    new RegExp(`${DIGIT}(?=[元毛]|块(?:[钱\\d]|${DIGIT}|\\P{Script=Han}|$))`, 'gu'),
    (digit) => String(parseNumber(digit!)),
  ],
  // 1.2 万 · 3万5
  [
    /(?<![\d.])(\d+(?:\.\d+)?)\s*万(\d?)/g,
    (_, sum, thousands) => String(Math.round(Number(sum) * 10_000) + Number(thousands) * 1000),
  ],
  // 2块五 · 2块5毛 · 8毛
  [
    new RegExp(`(?<!\\d)(\\d+)块(\\d|${DIGIT})毛?(?!${COUNTED})`, 'g'),
    (_, yuan, jiao) => `${yuan}.${parseNumber(jiao!)}`,
  ],
  [/(?<![\d.])(\d)毛/g, (_, jiao) => `0.${jiao}`],
  // 32块 · 26, unless the number counts something else
  [
    new RegExp(`(?<![\\d.:：a-z第]|\\d[-/])(\\d+(?:\\.\\d{1,2})?)(?:\\s*(?:元|块钱?)|(?!${COUNTED}))`, 'gi'),
    (_, sum) => `${sum}元`,
  ],
]
const rewrite = (text: string, forms: readonly Form[]): string =>
  forms.reduce((words, [written, plain]) => words.replace(written, plain), text)

export const joinNumbers = (text: string): string => rewrite(text, JOINED)
/** 打车三十二块，奶茶 16 becomes 打车32元，奶茶 16元. */
export const normalizeAmounts = (text: string): string => rewrite(text, PLAIN)

export const parseAmounts = (text: string): number[] =>
  Array.from(normalizeAmounts(text).matchAll(/(?<![\d.])([\d.]+)元/g), ([, sum]) => Number(sum))
