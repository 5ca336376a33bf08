/** 老婆生日9月12号，去年我给忘了 · 小宝生日三月十二号，提前三天提醒我买礼物 · 九月初九是老伴忌日: kept for good, and reminded of. */
import { quoted } from '../steward/wording.ts'
import { remember } from '../tools/memoryTools.ts'
import { nameOfDay } from '../tools/nameOfDay.ts'
import { proposeSchedule } from '../tools/scheduleTools.ts'
import { createTodo } from '../tools/todoTools.ts'
import { dayAfter, dayText } from '../userClock.ts'
import { keepTold } from './keepWishes.ts'
import { moonDay } from './namedDay.ts'
import { readAhead } from './readAhead.ts'
import { readWhen } from './readWhen.ts'
import { does, type Deed, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * The lookarounds pass over a day already celebrated (过了生日) and compounds such as 生日蛋糕 or 生日礼物.
 * isOfYear tests kept facts with the same pattern, so a change here also changes which replies
 * byGist leaves alone.
 */
const DAY_OF_YEAR = /(?<!过[了完个])(?:生日|纪念日|忌日|祭日)(?![会宴歌聚派快祝贺愿趴蛋礼那当餐饭])/
const WHOSE = /([^，,。！!；;\s是]{1,12}?)的?(生日|纪念日|忌日|祭日)/
const ASKS = /提醒|提前|[头前]一?[天晚][^，,。]{0,6}(?:告诉|[叫喊]|说)|(?:告诉|通知|[叫喊催])我|[让给]我忘|到时候?|待办/
const EACH_YEAR = /每年|年年/
/**
 * A match makes keepBirthday give up before it reads anything: questions, corrections, what others
 * said, and savings or diets planned up to a birthday.
 */
const NO_FACT =
  /^每年|^年年|[?？]|[吗呢]$|过了|(?<![让叫])[他她]说|改[到成]|记错|生日[之以]?前[^，,]{0,3}(?:想|要|能|跑|学|瘦|减|攒|存)|(?:一|每)个?月[^，,]{0,8}[存攒]|昨天|上个?[周月]|今天是/
const DEED = /(?:买|订|送|准备|寄|打|去)(?!算|年)[^，,。！!；;吧\s]{1,12}/
const DATED = /\d月\d|[一二三四五六七八九十\d]月[一二三四五六七八九十\d]/
const HOUR = '09:00'
/**
 * Used when a deed is named with neither a lead time nor an hour: a present to buy for 9月12号 is
 * put on 9月9号.
 */
const GIFT_DAYS = 3

const MOON = '农历的日子每年落在不同的一天，我还不会年年自动提醒。'

/** Without what asks for a reminder. */
function factIn(hearing: Hearing): readonly Deed[] {
  // The lookbehind leaves each comma on its clause, so joining the clauses gives the text back
  // unchanged.
  const clauses = hearing.text.split(/(?<=[，,。！!；;])/)
  const asking = clauses.findIndex((clause) => ASKS.test(clause) && !DAY_OF_YEAR.test(clause))
  // From 老婆生日9月12号，提前三天提醒我 the first clause is kept. An index of -1 (nobody asks) or 0 (the asking
  // comes first) takes the whole text instead.
  const told = clauses.slice(0, asking < 1 ? undefined : asking).join('')
  const [{ input } = { input: {} }] = keepTold({ ...hearing, text: told })?.deeds ?? []
  const { content } = input as { content?: string }
  return content ? does(remember, { content }).deeds! : []
}

function keepBirthday(hearing: Hearing): Reply | undefined {
  const { text: said, clock, today } = hearing
  if (NO_FACT.test(said)) return undefined
  const moon = moonDay(said, today)
  // The lunar day is written over with its solar date, so that the readers below need to know of
  // one calendar. The words as they were said stay in `said`, for the fact.
  const text = moon ? said.replace(moon.said, dayText(moon.day)).replace(/[农阴旧]历的?/g, '') : said
  const isAsked = ASKS.test(text)
  if (!isAsked && !DATED.test(text)) return undefined
  const ahead = readAhead(text)
  // The lead time is cut out and the words around it are joined again, so readWhen gets the day
  // without the 三天 of 提前三天. A day that it reads itself goes before the lunar one.
  const { day = moon?.day, time, rest } = readWhen(ahead ? `${ahead.before}，${ahead.after}` : text, clock)
  const [, who = '', what = DAY_OF_YEAR.exec(rest)?.[0]] = WHOSE.exec(rest) ?? []
  // Dates are texts of the form YYYY-MM-DD, so comparing them as texts puts them in order of time.
  if (!day || day < today || !what) return undefined
  const [subject = ''] = /^[^，,是叫]{1,8}(?=是|叫)/.exec(rest) ?? []
  const name = `${(who || subject).replace(/^(?:提醒|记得|今年|[我俺](?=.{2}))+/, '')}${what}`
  const [deed] = DEED.exec(rest) ?? []
  // On the day itself it's too late for a present.
  const early = dayAfter(day, -(ahead?.days ?? (deed && !time ? GIFT_DAYS : 0)))
  // With a lead time the record stands on another date than the day itself, so the title must name
  // the day.
  const title = [early < day ? `${dayText(day)}${name}` : name, deed].filter(Boolean).join('，')
  const fact = DATED.test(said) || moon ? factIn(hearing) : []
  // If the lead time reaches back before today, as with three days for a birthday the day after
  // tomorrow, the reminder is set for today.
  const once = does(createTodo, { title, date: early < today ? today : early, time: time ?? HOUR })
  // Once a year is a monthly schedule with a single month: an `early` of 2025-09-09 gives months
  // [9] and dayOfMonth 9.
  const yearly = does(proposeSchedule, {
    title,
    requirement: `提醒我：${title}`,
    frequency: 'monthly',
    months: [Number(early.slice(5, 7))],
    dayOfMonth: Number(early.slice(8)),
    time: time ?? HOUR,
  })
  const isYearly = EACH_YEAR.test(text) && (isAsked || !!deed)
  // Both lunar cases return before `yearly` can be used, since a fixed solar month and day would
  // be wrong by the next year.
  if (moon && isAsked) return { deeds: [...fact, ...once.deeds!], said: `\n\n${MOON}先定了这一次的。` }
  if (moon)
    return {
      deeds: fact,
      said: `\n\n${MOON}`,
      question: `下一次是${nameOfDay(today, day)}，到时提醒你吗？`,
      choices: ['到时提醒我', '不用了'],
      wanted: once,
    }
  if (isYearly) return { deeds: [...fact, ...yearly.deeds!] }
  if (isAsked) return { deeds: [...fact, ...once.deeds!] }
  // Nothing was asked for, so the fact is kept at once, while the schedule waits in `wanted` for a
  // yes.
  return {
    deeds: fact,
    question: `每年${dayText(early)}提醒你${quoted(title)}吗？`,
    choices: ['每年提醒我', '不用了'],
    wanted: yearly,
  }
}

/**
 * Looks at the first deed alone, which is where keepBirthday puts the fact when there is one.
 */
export const isOfYear = ({ deeds: [first] = [] }: Reply): boolean =>
  first?.tool === remember && DAY_OF_YEAR.test((first.input as { content: string }).content)

export const birthdayWishes: readonly Wish[] = [{ heard: DAY_OF_YEAR, lead: keepBirthday }]
