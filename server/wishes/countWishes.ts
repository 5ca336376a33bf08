/** 卷子改了12张 · 又改了5张 · 一共几张了: what one counts aloud is added up. */
import { valueOf } from '../plugins/finance/readAmounts.ts'
import { piecesOf } from './likeliest.ts'
import { noteTold } from './toldOfPlans.ts'
import { says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** What one does many times in a day's work. */
const DEEDS =
  '改批写背做卖送跑拍画剪缝包装搬刷签打录织种收摘修洗叠贴抄读看审接发寄派炒蒸烤编订盘理喂查喝拉运载挖巡跳投练摆焊'
const COUNT = '\\d{1,5}|[零一二两三四五六七八九十百千]{1,7}'
const UNIT = '[张份单件个本页篇套道题章节盒箱包袋条双台桌趟圈组遍瓶桶斤亩棵只头根把首幅封批户家位字词杯碗]'
/** 又改了5张 · 上午卖了三件 · 单词背了30个 */
const TOLD = new RegExp(
  `^(?=.{3,30}$)(?!.*(?:[想要得能该]|打算|准备|争取|计划|目标|提醒|每|前))((?:今天|刚才?|上午|下午|中午|晚上|早上|现在|已经|又|再|才|我|都|也)*[^，,。\\d]{0,8}?)([${DEEDS}])(?:[完好出掉]?了|出去了?|[完好到])(${COUNT})(${UNIT})([^，,。\\d]{0,6}?)了?[。!！~]*$`,
)
/**
 * Captures what stands before the verb, the verb, the unit and what follows. Verb and unit may be
 * missing; 还, 差 or 剩 rules the words out, as they ask for what is left.
 */
const ASKS = new RegExp(
  `^(?=.{3,30}$)(?!.*[还差剩])(?:我|今天|到?现在|那|这|上午|下午|前后|[，,])*([^，,]{0,8}?)(?:一共|总共|合计|拢共|加起来|加一起|统共|今天|都|已经|是)*([${DEEDS}]?)(?:出去|[完好出])?了?(?:几|多少)(${UNIT})?([^，,。]{0,6}?)(?<!钱)(?:了|啊|呀|来着|呢)*[?？]*$`,
)

interface Counted {
  count: number
  unit: string
  verb: string
  /** What is counted, as far as it was named. */
  thing: string
}

const SPARE = /今天|刚才?|上午|下午|中午|晚上|早上|现在|已经|又|再|才|我|都|也/g
/**
 * 上午卖了三件衣服 gives count 3, unit 件, verb 卖 and thing 衣服, as SPARE removes 上午. Digits go through
 * Number, Chinese numerals through valueOf. Words that don't match TOLD give undefined, which the
 * callers' flatMap turns into nothing.
 */
function countIn(words: string): Counted | undefined {
  const [, before = '', verb = '', count = '', unit = '', after = ''] = TOLD.exec(words.trim()) ?? []
  return count
    ? { count: /\d/.test(count) ? Number(count) : valueOf(count), unit, verb, thing: before.replace(SPARE, '') + after }
    : undefined
}

/**
 * A thing that yields no pieces is taken to be alike, so 又改了5张, which names nothing, can join
 * 卷子改了12张.
 */
const isAlike = (one: string, other: string) =>
  !piecesOf(one).length || !piecesOf(other).length || piecesOf(one).some((piece) => other.includes(piece))

/** All that was told of it in this chat, the first of it first. */
const toldOf = ({ earlier }: Hearing, { unit, verb, thing }: Omit<Counted, 'count'>): number[] =>
  earlier
    .flatMap((words) => countIn(words) ?? [])
    .filter((each) => (!unit || each.unit === unit) && (!verb || each.verb === verb) && isAlike(each.thing, thing))
    .map(({ count }) => count)
    .reverse()

/**
 * 12 and 5 read 一共 17 张（12 + 5）; a single count needs no brackets.
 */
function sumOf(counts: readonly number[], unit: string): string {
  const sum = counts.reduce((all, each) => all + each, 0)
  return counts.length > 1 ? `一共 ${sum} ${unit}（${counts.join(' + ')}）` : `一共 ${sum} ${unit}`
}

export const countWishes: readonly Wish[] = [
  {
    heard: ASKS,
    lead(hearing, [, before = '', verb = '', unit = '', after = '']): Reply | undefined {
      const last = hearing.earlier.flatMap((words) => countIn(words) ?? [])[0]
      // A unit left out of the question is borrowed from the first count found in earlier. An
      // empty verb stays empty, and toldOf then accepts any.
      const meant = { unit: unit || last?.unit || '', verb, thing: before + after }
      const counts = last ? toldOf(hearing, meant) : []
      return counts.length ? says(`你跟我说过的，${sumOf(counts, meant.unit)}。`) : undefined
    },
  },
  {
    heard: TOLD,
    lead(hearing, [said = '']) {
      const told = countIn(said)
      // 又喝了一杯, of a habit that counts them
      if (noteTold(hearing)) return undefined
      // Only 又 or 再 makes it a sum. Without them the lead gives no reply, and the count is left to
      // the offer below.
      const before = told && /又|再/.test(said) ? toldOf(hearing, told) : []
      // before comes from earlier alone, so the count just told is put last, which keeps the
      // brackets in the order of telling.
      return before.length ? says(`好，加上前面的，${sumOf([...before, told!.count], told!.unit)}。`) : undefined
    },
  },
  {
    isOffer: true,
    heard: TOLD,
    lead(hearing, [said = '']) {
      // Asked again here, since this wish has the same pattern and must also stay silent when the
      // count was noted elsewhere.
      if (noteTold(hearing)) return undefined
      const { count, unit } = countIn(said)!
      return says(`${count} ${unit}，我记着了。再有就接着说，我帮你加起来。`)
    },
  },
]
