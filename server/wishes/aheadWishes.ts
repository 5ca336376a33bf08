/** 周六九点半打疫苗，提前一天提醒我: what is to come keeps its hour, and the reminder stands before it. */
import { quoted } from '../steward/wording.ts'
import { titleBefore } from '../tools/remindBefore.ts'
import { createTodo, createTodos } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { findTodos } from './findTodos.ts'
import { namedDay } from './namedDay.ts'
import { EDGES, REMIND, withoutReasons } from './phrases.ts'
import { readAhead, type Ahead } from './readAhead.ts'
import { tasksOf, WHEN, type Told } from './readTasks.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const NO_WISH =
  /[?？]|[吗呢]$|没提|月[底末]之?前(?![半一两三几\d])|会提前|(?:老板|领导|公司|学校|老师|[他她]们?)提前|谢谢|每|了[。!！]*$|[你他她师板]说/
/** Comes without being planned. */
const FEAST = /节日?$/
const ASKS = new RegExp(REMIND)
const HOUR = '09:00'
const EVENING = '20:00'

function remindBefore(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  const ahead = NO_WISH.test(text) ? undefined : readAhead(text)
  if (!ahead) return undefined
  const [before, after] = [ahead.before, withoutReasons(`提醒我${ahead.after}`).slice(3)].map((words) =>
    words.replace(EDGES, '').replace(/吧$|[，,](?:都|各|分别|也)+$/, ''),
  )
  // Whichever half holds a day names the plan. A day in the first half leaves the second as the
  // deed, like 寄月饼 after 中秋; a day in the second leaves no deed.
  const named = [before, after].find((words) => words && readWhen(words, clock).day)
  const { day } = readWhen(named ?? '', clock)
  const deed = named === before || !named ? after : ''
  const [known] = findTodos(hearing, named ?? before!).filter(({ date }) => !day || date === day)
  // 中秋前三天提醒我寄月饼
  const isFeast = !!named && !!namedDay(named, today) && !readWhen(named, clock).rest
  const told =
    known || !named
      ? []
      : isFeast
        ? [{ title: named, date: day }]
        : (tasksOf({ ...hearing, text: ASKS.test(named) ? named : `待办：${named}` }) ?? []).map((task) => ({
            ...task,
            title: task.title.replace(EDGES, ''),
          }))
  const plan = known ?? told.at(-1)
  if (!plan && /提[前早]/.test(text))
    return says(
      `${before ? `待办里没有找到${quoted(before)}。说说` : '要提前提醒的是哪件事？说说它'}是哪天几点，我来提前提醒。`,
    )
  if (!plan) return undefined
  const { title, date = today, time } = plan
  const keep = (todos: Told[]) => (todos.length > 1 ? does(createTodos, { todos }) : does(createTodo, todos[0]!))
  // Minutes can be counted back only from a set hour, so the hour is asked for. A new plan is
  // created all the same, without a reminder.
  if (ahead.minutes && !time) return known ? says(`${quoted(title)}还没定几点。${WHEN}`) : { ...keep(told), said: WHEN }
  // 老大周三18:00钢琴课，老二周四9:30打疫苗，都提前一小时提醒
  if (told.length > 1 && told.every((each) => each.date && each.time))
    return keep(told.map((each) => earlier({ ...each, date: each.date! }, ahead, hearing)))
  const reminder = earlier({ title, date, time: time ?? undefined }, ahead, hearing)
  const kept = (isFeast || FEAST.test(title)) && deed ? [] : told
  // A reminder whose moment has gone is left out, while a new plan is still created.
  if (clock.at(reminder.date!, reminder.time!) <= Date.now())
    return { ...(kept.length && keep(kept)), said: '\n\n提前提醒的时间已经过了，这次就不提前了。' }
  return keep([...kept, { ...reminder, title: deed ? `${reminder.title}，${deed}` : reminder.title }])
}

/**
 * Saturday 09:30 gives Friday 09:30 for one day ahead and Saturday 08:30 for 60 minutes; 00:30
 * less 60 minutes falls on 23:30 of the day before. A named hour goes before the evening, and the
 * evening before the plan's own hour, which counts as 09:00 when unset.
 */
export function earlier(
  plan: Told & { date: string },
  { days, minutes, isEvening, hour }: Ahead,
  { clock }: Hearing,
): Told {
  const moment = clock.at(plan.date, plan.time ?? HOUR) - minutes * 60_000
  const date = days ? dayAfter(plan.date, -days) : clock.day(moment)
  return {
    title: titleBefore(plan, date),
    date,
    time: hour
      ? readWhen(hour, clock, date).time
      : isEvening
        ? EVENING
        : days
          ? (plan.time ?? HOUR)
          : clock.time(moment),
  }
}

export const aheadWishes: readonly Wish[] = [{ heard: /提[前早]|前.*[提叫喊通告]/, lead: remindBefore }]
