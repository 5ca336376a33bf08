/** From when and until when a repeated reminder runs: 每天提醒我敷药，到15号为止 · 这个药吃七天 · 从下周一开始 */
import { proposeSchedule } from '../tools/scheduleTools.ts'
import { dayAfter } from '../userClock.ts'
import { namedDay } from './namedDay.ts'
import { DAY, NUMBER } from './phrases.ts'
import { readEnd } from './readEnd.ts'
import { mondayOf, readNumber, readWhen } from './readWhen.ts'
import type { Hearing, Reply } from './Wish.ts'

const FEAST = '(?:过年|春节|除夕|元宵节?|清明节?|五一|端午节?|中秋节?|国庆节?|高考|中考|放?寒假|放?暑假|开学|放假|期末)'
/**
 * Has no capturing group, and `DAY` and `NUMBER` must not bring any either: the groups are handed
 * to `read` by position, so an extra one would shift count and unit in `LENGTH`.
 */
const MOMENT = `(?:${DAY}|下个?月${NUMBER}[号日]|(?:这个?|本|下个?)?(?:${NUMBER})?月[底末]|(?:这个?|本|下个?)?周末|下个?(?:周|星期|礼拜|月)|${FEAST})`
const UNTIL = new RegExp(
  `[，,]?(?:一直|坚持)?直?(?<![一二三四五六日天号\\d])[吃喝打敷滴换抹涂贴背练跑学写读做上]?到(${MOMENT})(?:[那当]天)?(?:为止|结束|就?(?:停|不用了?|可以了?|[行好]了?))?(?=$|[，,。！!]|每|天天|都|提醒|[叫喊催])`,
)
const BEFORE = new RegExp(`[，,]?(?:赶?在|到)?(${MOMENT})[之以]?前(?=[，,]?(?:每天|天天|每晚|每早))`)
const FROM = new RegExp(`[，,]?从?(${MOMENT})(?:开始|起)[，,]?`)
const COUNT = `(${NUMBER}|半)个?(天|周|星期|礼拜|月)`
/** 连吃一周 · 接下来一个月 · 一共打五天 */
const LENGTH = new RegExp(
  `[，,]?(?:(?:要|得|先|我|一共|总共|连着|连续|连)*(?:[吃喝打敷滴换抹涂贴吊挂服]|[量测练做跑学泡走背写读](?=[^，,]*(?:$|[，,])))|接下来的?|未来|一共|总共|共|连着|连续|为期|持续)(?:要|的)?${COUNT}(?!一)(?:疗程)?的?[，,]?(?:内|里)?`,
)

interface Limits {
  startDate?: string
  endDate?: string
}

/**
 * Weeks under all their names fall back to 7. 半个月 gives 0.5 * 30 = 15 days.
 */
const lengthOf = (count: string, unit: string): number =>
  Math.round((count === '半' ? 0.5 : readNumber(count)) * ({ 天: 1, 月: 30 }[unit] ?? 7))

/** The limits that a text names, and it without them. */
export function readLimits(text: string, hearing: Hearing): Limits & { rest: string } {
  const { clock, today } = hearing
  // A bare 下周 means the Monday of next week. The other readers follow in turn, and the first to
  // find a day wins.
  const dayOf = (said: string) =>
    (/^下个?(?:周|星期|礼拜)$/.test(said) ? dayAfter(mondayOf(today), 7) : undefined) ??
    readWhen(said, clock).day ??
    namedDay(said, today) ??
    readEnd(hearing, said).targetDate
  const limits: Limits = {}
  let rest = text
  // Words are removed only if `read` accepts them, so a limit that isn't understood stays in the
  // text. The comma left in their place keeps the neighbouring words apart.
  const take = (form: RegExp, read: (...groups: string[]) => Limits | undefined) => {
    const [found, ...groups] = form.exec(rest) ?? []
    const taken = found && read(...groups)
    if (!taken) return
    Object.assign(limits, taken)
    rest = rest.replace(found, '，')
  }
  // The start is read first, because a length further down counts from it.
  take(FROM, (moment = '') => {
    const day = dayOf(moment)
    return day && day > today ? { startDate: day } : undefined
  })
  const last = (day: string | undefined) => (day && day > today ? { endDate: day } : undefined)
  take(UNTIL, (moment = '') => last(dayOf(moment)))
  take(BEFORE, (moment = '') => {
    const day = dayOf(moment)
    // 之前 leaves out the day itself, so the last day is the one before.
    return day ? last(dayAfter(day, -1)) : undefined
  })
  // A named last day outranks a length.
  if (!limits.endDate)
    take(LENGTH, (count = '', unit = '') => {
      const days = lengthOf(count, unit)
      // The first day counts too: 7 days from today end 6 days after it. A single day sets no
      // limit.
      return days > 1 ? { endDate: dayAfter(limits.startDate ?? today, days - 1) } : undefined
    })
  return { ...limits, rest: rest.replace(/^，|，$/g, '').replace(/，+/g, '，') }
}

const isRepeated = (reply: Reply | undefined) => reply?.deeds?.some(({ tool }) => tool === proposeSchedule)

/** `lead` knows nothing of limits: it reads the words without them. */
export function withLimits(hearing: Hearing, lead: (hearing: Hearing) => Reply | undefined): Reply | undefined {
  // `lead` may run twice for one message, with the limits and without them, so it must only read
  // and change nothing.
  const reply = lead(hearing)
  if (!isRepeated(reply)) return reply
  const { earlier, clock, today, question } = hearing
  const [before = '', ...others] = earlier
  const own = readLimits(hearing.text, hearing)
  // 每次几点？ is answered by the hour alone.
  const asked = /[?？]$/.test(question) ? readLimits(before, hearing) : { rest: before }
  // Limits in the message itself override those of the message before.
  const { rest: _rest, ...limits } = { ...asked, ...own }
  const isLimited = !!limits.startDate || !!limits.endDate
  const bare = isLimited
    ? lead({
        ...hearing,
        text: own.rest,
        words: readLimits(hearing.words, hearing).rest,
        earlier: [asked.rest, ...others],
      })
    : reply
  // If the shortened words no longer read as a repeated reminder, the first reading is used and
  // still gets the limits.
  const best = isRepeated(bare) ? bare! : reply!
  // Finds the first day from the start on whose hour is still to come and whose weekday fits. At
  // 09:00 a reminder for 08:00 starts tomorrow. Two weeks ahead cover each weekday twice.
  const firstOf = ({ daysOfWeek, time }: { daysOfWeek?: number[]; time: string }) =>
    Array.from({ length: 14 }, (_, ahead) => dayAfter(limits.startDate ?? today, ahead)).find(
      (day) => clock.at(day, time) > Date.now() && (!daysOfWeek || daysOfWeek.includes(new Date(day).getUTCDay())),
    )
  return {
    ...best,
    deeds: best.deeds!.map(({ tool, input }) => {
      if (tool !== proposeSchedule) return { tool, input }
      const plan = input as { everyDays?: number; daysOfWeek?: number[]; time: string }
      // An interval of several days needs a first day to count from. It is spread last, so it
      // replaces a start named in the text.
      return { tool, input: { ...plan, ...limits, ...(plan.everyDays && { startDate: firstOf(plan) }) } }
    }),
  }
}
