/** 明早 8 点叫我起床，啊不对，8 点半: who puts himself right in the same breath means the second. */
import { DAY, HOUR, PART_OF_HOUR as PART } from './phrases.ts'
import { VERBS } from './splitTasks.ts'

const SUM = '(?:\\d+(?:\\.\\d+)?|[一二两三四五六七八九十百千]{2,})(?:块钱?|元)?'

const SLIP = new RegExp(
  `^([^]{2,80}?)(?:[，,。！!\\s]+|(?<=[点半天号]))(?:(?:啊|哦|噢|哎呀?|诶|呃|额)[，,]?不是?(?!对)|(?:啊|哦|噢|哎呀?|诶|呃|额)?[，,]?(?:不对)+|(?:啊|哦|噢|哎呀?)?[，,]?我?(?:说|打|写)错了|算了(?=.*[，,]?\\d+个?$)|算了[^，,。\\s]{1,8}[不太][^，,。\\s]{1,3}(?=[，,]))[，,。！!\\s]*(?:应该)?(?:改成|是)?([^]{1,60})$`,
)
/** What is named anew, and what gives way to it. */
const KINDS = [
  [DAY, DAY],
  [`${PART}${HOUR}`, `${PART}?${HOUR}`],
  [HOUR, HOUR],
  [PART, PART],
  [`${SUM}(?![^，。吧])`, SUM],
].map(([better, worse]) => [new RegExp(`^(?:${better})`), new RegExp(worse!, 'g')] as const)
const LAST_NUMBER = /[，,]((?:\d+(?:\.\d+)?|[一二两三四五六七八九十百千]+)(?:块钱?|元|个)?)(?:吧|嘛|好了)?$/
const ENDS = /^(?:吧|才对|的|嘛|哈|啦)*[。！!~]*$/

export function withoutSlip(text: string): string {
  const [, before = '', after = ''] =
    /不对|不是|错了|算了(?:\d|[^，,。]{1,8}[不太])|[啊哦噢呃额]不/.test(text) && !/说[，,：:]|[日随]记/.test(text)
      ? (SLIP.exec(text) ?? [])
      : []
  if (!before) return text
  // 一天30个，算了30个背不完，20 · 菜场用了四十六，不对，还有块豆腐三块，四十九
  let [told, rest] = [before, LAST_NUMBER.exec(after)?.[1] ?? after]
  for (const [kind, worse] of KINDS) {
    const [better] = kind.exec(rest) ?? []
    // The last of its kind gives way; a day may be named for the first time.
    const same = better ? [...told.matchAll(worse)].at(-1) : undefined
    if (!better || (!same && kind !== KINDS[0]![0])) continue
    told = same ? told.slice(0, same.index) + better + told.slice(same.index + same[0].length) : better + told
    rest = rest.slice(better.length)
  }
  if (told !== before) return told + rest.replace(ENDS, '')
  // 提醒我买牛奶，不对，买酸奶
  const same = new RegExp(`^[${VERBS}提叫]`).test(after) ? before.lastIndexOf(after[0]!) : -1
  return same < 0 ? text : before.slice(0, same) + after
}
