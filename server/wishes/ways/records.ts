/** What stands already and is spoken of again: done, put off, called otherwise or given up. */
import { titleIn } from '../../gist/titleIn.ts'
import { sumsIn } from '../../plugins/finance/readSums.ts'
import { todosOf } from '../../resources/todos.ts'
import { quoted } from '../../steward/wording.ts'
import { isReminder } from '../../tools/remindBefore.ts'
import { changeSchedule, repeatedOf } from '../../tools/scheduleTools.ts'
import { completeTodo, createTodo } from '../../tools/todoTools.ts'
import type { UserClock } from '../../userClock.ts'
import type { Hearing } from '../Hearing.ts'
import { asksFor, does, says, type Reply } from '../Reply.ts'
import { findDays } from '../values/findDays.ts'
import { dayBeyond, LENGTH, lengthOf } from '../values/readLength.ts'
import { NUMBER } from '../values/readNumber.ts'
import { readRepeat } from '../values/readRepeat.ts'
import { readWhen, type When } from '../values/readWhen.ts'
import { findNamed, piecesOf } from './findNamed.ts'
import { knownBills, GIVES_UP, knownPlans, type Change, type Known } from './known.ts'
import { ASKS, reminderOf } from './plans.ts'

/** Letters that a change is said with: others name something. */
const CHANGING = new Set(
  '换挪推移迟延提前往半小时候间期删除掉取消停算错名字标题成为叫喊醒记账笔条单刚已经做弄搞办定勾打卡用应该对百千万说行别关退重复次只',
)

/** The one that 小汐 has spoken of last, where no other is named. A reminder follows what it reminds of. */
function lastNamed(all: readonly Known[], { text, told }: Hearing): Known | undefined {
  // 改成瘦 8 斤: what is new names nothing yet.
  const { before } = aroundChange(text)
  const others = [...piecesOf(before)].filter((piece) => !CHANGING.has(piece)).length
  // 那个会取消了 points back, and 删掉周会 doesn't.
  const isNamed = GIVES_UP.test(text) && !/[这那]/.test(text)
  // 他们改成 19 号来 is said of people.
  if (others > (isNamed ? 0 : 1) || /^[他她]/.test(text)) return undefined
  const known = all.filter(({ name }) => !isReminder({ title: name }))
  const last = told.find((words) => known.some(({ name }) => words.includes(quoted(name))))
  return known.filter(({ name }) => last?.includes(quoted(name))).at(-1)
}

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' })

/** 牛奶买了 leaves 买鸡蛋 of 买牛奶和鸡蛋. */
function leaveRest({ name, leave }: Known, text: string): Reply | undefined {
  const items = name.split(/、|(?<=\p{Script=Han})和(?=\p{Script=Han})/u)
  const [first] = WORDS.segment(items[0]!)
  // It belongs to all of them.
  const verb = first && first.segment !== items[0] ? first.segment : ''
  const isNamed = (item: string) => {
    const pieces = [...piecesOf(item)]
    const told = pieces.filter((piece) => text.includes(piece)).length
    return told > 0 && told >= pieces.length / 2
  }
  const left = items.filter((item, at) => !isNamed(at ? item : item.slice(verb.length)))
  if (!leave || !left.length || left.length === items.length) return undefined
  return leave(left[0] === items[0] ? left.join('、') : verb + left.join('、'))
}

export function finish(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const known = knownPlans(hearing).filter((each) => each.finish)
  // 土豆、西红柿都买好了, but 去药店买药 is not also 买药.
  const told = known.filter(({ name }) => name.length > 1 && text.includes(name))
  const all = told.filter((each) => !told.some((other) => other !== each && other.name.includes(each.name)))
  if (all.length > 1) return { deeds: all.flatMap((each) => each.finish!().deeds!) }
  const named = findNamed(known, text)
  const meant = named ?? lastNamed(known, hearing)
  if (!meant) {
    const guess = findNamed(known, text, false)
    return guess && { question: `说的是${quoted(guess.name)}吗？`, choices: ['对', '不是'], wanted: guess.finish!() }
  }
  return leaveRest(meant, text) ?? meant.finish!()
}

const NOT_DONE = /没.?[完好成到]|取消完成|[勾弄搞点]错/
const RESUMES = /打开|恢复/

/** 还没买完, right after 小汐 has ticked it off · 把吃药的提醒再打开 */
export function reopen({ world, userId, text, answers }: Hearing): Reply | undefined {
  if (RESUMES.test(text)) {
    const stopped = repeatedOf(world, userId).filter(({ isOff }) => isOff)
    const task = findNamed(
      stopped.map((each) => ({ ...each, name: each.title })),
      text,
    )
    return task && does(changeSchedule, { id: task.id, from: task.time, change: { enabled: true } })
  }
  if (!NOT_DONE.test(text)) return undefined
  const done = todosOf(world)
    .all(userId)
    .find(({ title, completed }) => completed && answers[0]?.startsWith(`${quoted(title)}完成了`))
  return done && does(completeTodo, { id: done.id, completed: false })
}

/** What stands behind it is new: 改到周五 · 不是两点是三点 */
const TO =
  /^[^]*(?:[改换挪推移提调延][前后迟]?(?:[名成到为至叫]+|回(?!来))|应该叫|改(?=[今明后下周\d])|(?<![不还只就要可但])是)/

/** Of 把周会改到四点 the last word of `to` tells that, and 四点 comes after it. Where nothing does, all of it is before. */
function aroundChange(text: string) {
  const [to = ''] = TO.exec(text) ?? []
  return { to, before: to || text, after: text.slice(to.length) }
}

/** 推迟一个小时 · 往后推一天 · 提前半小时 */
const BY = new RegExp(`(推迟|推后|延后|往后|晚|提前|往前|早)[推挪延]?${LENGTH}`)

function moveBy(text: string, clock: UserClock, { date, time }: Known): Pick<Change, 'day' | 'time'> | undefined {
  const [, way = '', ...length] = BY.exec(text) ?? []
  if (!way || !(date || time)) return undefined
  const direction = /前|早/.test(way) ? -1 : 1
  const { minutes, ...days } = lengthOf(length)
  const day = dayBeyond(date ?? clock.day(), { ...days, minutes }, direction)
  const at = time ? clock.at(day, time) + direction * minutes * 60_000 : undefined
  return at ? { day: clock.day(at), time: clock.time(at) } : { day }
}

/** Around a new name: 改成“周会”吧 */
const FRAME = /^[了：:“「"]+|[”」"吧呀啊哦。！!]+$/g

/** 改到下午 moves a meeting of the morning, but 改到周四晚上 leaves the hour of an evening. */
function aboutFor({ time }: Known, { about }: When): string | undefined {
  const hoursOf = (at: string) => Number.parseInt(at, 10)
  return time && about && Math.abs(hoursOf(time) - hoursOf(about)) < 4 ? undefined : about
}

/** 改成六杯 */
const STARTS_WITH_NUMBER = new RegExp(`^(?:${NUMBER})`)

/** What is new stands at the end, or else anywhere. */
function readChange({ text, clock, today }: Hearing, known: Known): Change {
  const { to, after } = aroundChange(text)
  const whens = [after, text].map((words) => readWhen(words, clock, known))
  const when = whens.find(({ day, about }) => day || about)
  const { day, time } =
    moveBy(text, clock, known) ?? (when && { ...when, time: when.time ?? aboutFor(known, when) }) ?? {}
  // 会议链接是… tells of it, and neither that nor a sum gives it a name.
  const isName = to && !to.endsWith('是') && !day && !time && !STARTS_WITH_NUMBER.test(after) && !sumsIn(after).length
  const name = (isName && after.replace(FRAME, '')) || undefined
  const past = findDays(after, today, true)
  const paidOn = past && past.from === past.to && past.to <= today ? past.to : undefined
  // 改到周四 is said of each week, where the record comes again.
  const often = /^(?:每|周|星期|礼拜|工作日)/.test(after) ? readRepeat(after.replace(/^每?/, '每')) : undefined
  return { day, time, name, paidOn, sums: sumsIn(text), often: often === 'other' ? undefined : often }
}

/** What people write is changed where it stands. */
const WRITTEN: readonly [RegExp, way: string][] = [
  [/日记/, '在[日记](/notes?seg=diary)里点开它'],
  [/随记/, '在[随记](/notes?seg=timeline)里按住它，或者点右键'],
  [/记忆|忘掉/, '在[长期记忆](/notes?seg=ai-memory)里找到它'],
]

/** 提前一小时, where a reminder was spoken of: the appointment itself stays where it is. */
function remindAhead(hearing: Hearing, { name, date, time }: Known): Reply | undefined {
  const { text, answers } = hearing
  if (!date || !(ASKS.test(text) || (text.startsWith('提前') && answers[0]?.includes('提醒你')))) return undefined
  const reminder = reminderOf({ title: name, date, time: time ?? undefined }, hearing)
  // 提前一天提醒我打包, but 看牙提前一天提醒我 names nothing new.
  const deed = titleIn(text, 'todo')
  const isNew = ![...piecesOf(deed)].some((piece) => name.includes(piece))
  return (
    reminder && does(createTodo, { ...reminder, title: isNew && deed ? `${reminder.title}，${deed}` : reminder.title })
  )
}

/** 昨天晚饭改成 39.5 · 四点那个换成五点: of what is alike that of its moment. */
function ofNamedMoment(all: readonly Known[], { text, today, clock }: Hearing): readonly Known[] {
  const { before } = aroundChange(text)
  const days = [true, false].map((looksBack) => findDays(before, today, looksBack)?.from)
  const { time } = readWhen(before, clock)
  // 四点 may be that of the morning.
  const hourOf = (at?: string | null) => at && `${Number(at.slice(0, 2)) % 12}${at.slice(2)}`
  const alike = all.filter(
    (each) => (each.date && days.includes(each.date)) || (time && hourOf(each.time) === hourOf(time)),
  )
  return alike.length ? alike : all
}

/** The record that is named, or else the one that 小汐 has spoken of last. */
export function changeRecord(hearing: Hearing): Reply | undefined {
  const { text, clock, answers } = hearing
  const bills = ofNamedMoment(knownBills(hearing), hearing)
  const plans = ofNamedMoment(knownPlans(hearing), hearing)
  // 打车 20, and then 改成四点: a bill has no hour.
  const hasHour = !!readWhen(text, clock).time
  const isOfMoney = /[元块钱账笔]/.test(text) || (!hasHour && /支出|收入/.test(answers[0] ?? ''))
  const [among, others] = isOfMoney && bills.length ? [bills, plans] : [plans, hasHour ? [] : bills]
  const named = findNamed(among, text) ?? findNamed(others, text)
  const [, way] = WRITTEN.find(([words]) => words.test(text)) ?? []
  if (!named && way) return says(`这个我动不了。${way}，就能改、能删。`)
  const known = named ?? lastNamed(among, hearing)
  if (known) return changeKnown(hearing, known)
  const guess = findNamed(among, text, false)
  const wanted = guess && changeKnown(hearing, guess)
  return wanted?.deeds && { question: `说的是${quoted(guess!.name)}吗？`, choices: ['对', '不是'], wanted }
}

/** 不用三点了，是四点 · 退货推迟一小时; but 那笔删掉，是老伴付的 */
function putsAnother({ text, clock }: Hearing): boolean {
  if (BY.test(text)) return true
  const { to, after } = aroundChange(text)
  return !!to && (!to.endsWith('是') || !!readWhen(after, clock).day || sumsIn(after).length > 0)
}

function changeKnown(hearing: Hearing, known: Known): Reply | undefined {
  const { text } = hearing
  const reminder = remindAhead(hearing, known)
  if (reminder) return reminder
  if (GIVES_UP.test(text) && !putsAnother(hearing)) return leaveRest(known, text) ?? known.remove()
  const to = readChange(hearing, known)
  const isTold = to.day || to.name
  return known.change(to) ?? (isTold ? undefined : asksFor('要改成什么？', quoted(known.name)))
}
