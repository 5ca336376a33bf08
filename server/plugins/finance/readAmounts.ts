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
  // 一块浪琴 is a watch.
  `(?!一块(?![钱的一二两三四五六七八九])\\p{Script=Han})${HAN}{1,12}(?=\\s*[元块毛]|整(?!理))|${HAN}{2,12}(?=\\s*了?(?:[，。,；;、！!~\\n]|$|到[账帐手]|进账|的(?:货|定金|押金|红包|单子?)))`,
  'gu',
)

export const inDigits = (text: string): string =>
  text
    // 一个三百一个两百四
    .replace(/(?<=一个[\d一二两三四五六七八九十百千]{2,6}(?:元|块)?)(?=一个[\d一二两三四五六七八九])/g, '，')
    // 每人50，600块 are two numbers.
    .replace(/(?<=(?<!(?:[每一]|AA)[^\d]{0,3}\d{0,2}|[\d.])\d{1,3})[,，](?=\d{3}(?!\d))/g, '')
    // 袜子9.9包邮
    .replace(/(?<=\d)\s*(?=包邮|到手(?!了))/g, '元')
    .replace(HAN_SUM, (words) => String(valueOf(words)))
    .replace(/(\d+(?:\.\d+)?)\s*万(\d?)(?!\d)/g, (_, sum, more) => String(Math.round(sum * 10_000) + more * 1000))
    // 3块一支 is no 3.1.
    .replace(
      /(\d+)\s*[块元]\s*([1-9一二三四五六七八九])[毛角]?(?![\d.十百个支斤只件张本双盒瓶条包碗袋箱把根朵串份杯次天位套])/g,
      (_, yuan, jiao) => `${yuan}.${Number(jiao) || DIGITS.indexOf(jiao)}元`,
    )
    // 二毛五一棵
    .replace(
      /(?<![\d.])(\d)[毛角]([1-9一二三四五六七八九])(?![\d.十百]|[个支斤只件张本双盒瓶条包碗袋箱把根朵串份杯次棵])/g,
      (_, jiao, fen) => `0.${jiao}${Number(fen) || DIGITS.indexOf(fen)}元`,
    )
    .replace(/(?<![\d.])(\d)\s*[毛角]钱?/g, '0.$1元')

/** 随了六百的份子: where money is told of, any such number is a sum. */
export const numbersInDigits = (text: string): string =>
  text.replace(
    new RegExp(
      `(?<![一二两三四五六七八九十百千万第双过])(?:[一二两三四五六七八九][十百千万]|十)${HAN}{0,10}(?![${HAN.slice(1, -1)}个斤只条双件次位名亩株棵人天年月岁单几多来分字])`,
      'g',
    ),
    (words) => (words.length > 1 ? String(valueOf(words)) : words),
  )

const NUMBER = /\d+(?:\.\d+)?|[零一二两三四五六七八九十百千万]{2,12}/g
const IS_MONEY = /^\s*(?:元|块|毛|多?[块元])/
const IS_COUNT = /^\s*(?:[个件双次斤两只张条盒瓶包袋箱顿天点号年岁人位]|月(?![底初中末])|小时|分钟|公里)/

/** The one number of a text that can be its sum: 一百香火钱 · 三双袜子9.9包邮 */
export function sumIn(text: string): number | undefined {
  const found = [...inDigits(text).matchAll(NUMBER)].map(({ 0: words, index, input }) => ({
    sum: /\d/.test(words) ? Number(words) : /[十百千万]/.test(words) ? valueOf(words) : 0,
    behind: input.slice(index + words.length),
  }))
  const sums = found.filter(({ sum, behind }) => sum && !IS_COUNT.test(behind))
  return (sums.find(({ behind }) => IS_MONEY.test(behind)) ?? sums.at(-1))?.sum
}

const COUNTED =
  '(?:公斤|千克|平方|小时|节课|[斤两个只份条盒瓶袋箱包杯张件双本桶罐板份头支根串碗套间筐吨亩车棵株块节单次天晚盆束篮匹台趟回针注场家户副剂帖顿把幅对扎朵颗粒捆桌壶期尾]|(?<=[每个])月|工(?![资钱作人]))'
const PAID = '(?:元|块钱?)'
/** 一斤二百六 · 每人 150 · 两块五一斤 */
const UNIT_PRICE = new RegExp(
  String.raw`(?:每|一|1(?!\d))\s*个?(${COUNTED}|人)(?:课|[给付收挣赚]了?|提成|工钱|是|才|卖|要|算|[，,：:\s])?(\d+(?:\.\d+)?)(?!\d*(?!块)${COUNTED})\s*${PAID}?|(?<![\d.])(\d+(?:\.\d+)?)\s*${PAID}?\s*(?:每|一|1(?!\d)|/)\s*个?(${COUNTED}|人)(?=$|[，,。；;！!、\s买卖收付共])`,
  'g',
)
const MANY = '(\\d+(?:\\.\\d+)?|[二两三四五六七八九十百千][一二两三四五六七八九十百千]{0,5})'
/** Of a meal with others only the own share is paid. */
const IS_WAGE = /雇|给了|工[钱资]?|收|发|付了|[赚挣]|班费/
const IS_TOTAL = /一共|总共|合计|共计|拢共|总计/

/** 请了四个人，一天 180: whoever works is paid for each day. */
const WORKERS = new RegExp(
  `${MANY}\\s*(?:个(?:小?工(?![资钱])|人(?=[干做帮摘挖搬装种收割砌打修刷锄拔卸]|[，,。；;\\s]|$)|阿姨|师傅)|位|名|人(?=[干做帮摘挖搬装种收割砌打修刷锄拔卸]))`,
)
const IS_OF_TIME = /^(?:天|小时|晚)$/
const numberIn = (words: string) => (/\d/.test(words) ? Number(words) : valueOf(words))

/** How many months are paid at once: 三个月 · 半年 */
function monthsIn(text: string): number {
  if (!/[交付收转缴]/.test(text)) return 0
  const [, whole = '', unit] = /(?<![上下每一])([半一两\d])(年|个?季度)/.exec(text) ?? []
  if (!unit) return 0
  return whole === '半' ? 6 : (unit === '年' ? 12 : 3) * (whole === '一' ? 1 : numberIn(whole))
}

/** How often a price was paid: 十五斤茶 · 干了一天半 · 四个人干了两天 */
function countOf(unit: string, [before, after]: readonly [string, string]): number {
  const counted = unit === '人' ? '个(?!月|小时(?!工))|人|位|名' : unit === '月' ? '个月' : `个?${unit}`
  const counts = new RegExp(`${MANY}\\s*(?:多|来)?(?:${counted})(半)?`, 'g')
  const [, many = '1', half] = [...before.matchAll(counts)].at(-1) ?? [...after.matchAll(counts)][0] ?? []
  const others = `${before}，${after}`
  const isHalf = half || new RegExp(`一个?${unit}半`).test(others)
  const [, workers = '1'] = (IS_OF_TIME.test(unit) && WORKERS.exec(others)) || []
  const months = unit === '月' ? monthsIn(others) : 0
  return months || (numberIn(many) + (isHalf ? 0.5 : 0)) * numberIn(workers)
}

/** 十五斤茶，一斤 260 costs 3900; where the sum itself is told, the price of one is left out. */
export function withProducts(told: string): string {
  const text = told.replace(/俩(?=人|小?时?工)/g, '两个').replace(/仨人/g, '三个人')
  // 两个学生，一个300，一个240 is no price of both.
  if (/一(.)\d+(?:元|块)?[，,]一\1\d/.test(text)) return text
  return text.replace(UNIT_PRICE, (price, ofOne, sum, earlier, ofEach, at: number) => {
    const unit: string = ofOne ?? ofEach
    // 送了四十二单，罚了一单五块
    if (/[罚扣][了掉]?$/.test(text.slice(0, at))) return price
    if (unit === '人' && !IS_WAGE.test(text)) return price
    const around = [text.slice(0, at), text.slice(at + price.length)] as const
    const count = countOf(unit, around)
    const total = Math.round(count * Number(sum ?? earlier) * 100) / 100
    const others = (around.join('，').match(/\d+(?:\.\d+)?/g) ?? []).map(Number)
    const isTold = IS_TOTAL.test(text) || others.some((other) => other > total * 0.9 && other <= total * 1.01)
    const earned = /提成|[挣赚]/.test(price) ? '挣了' : ''
    return count > 1 && total ? (isTold ? '' : `${earned}${total}元`) : price
  })
}
