/** Tools for habits: creating and changing them, check-ins and statistics. */
import { z } from 'zod'
import { listTitles, quoted } from '../assistant/wording.ts'
import { badRequest } from '../http/errors.ts'
import { isPluginOn } from '../plugins/switchedPlugins.ts'
import { propose } from '../proposals/proposals.ts'
import { findOwn } from '../resources/collection.ts'
import { changeHabit, checkIn, createHabit, habitsOf, habitTracker, type Habit } from '../resources/habits.ts'
import { dayAfter, userClock, weekdayOf } from '../userClock.ts'
import { day, naming, time } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool, type ToolContext } from './Tool.ts'

/**
 * Lets the assistant create, check in, change, delete and report on one user's habits. Each tool's
 * input is checked by its zod schema, then `run` reads or writes through `habitsOf` and answers
 * with the sentence in `said`, some with data or a card as well. Streaks and checked days come
 * from `habitTracker`, which has to be asked after the writes it should report on. Deletion is
 * merely proposed here and waits for the user's confirmation.
 */
const ICONS: readonly [RegExp, string][] = [
  [/水/, '💧'],
  [/读|书|阅/, '📖'],
  [/跑|走|步/, '🏃'],
  [/早睡|睡/, '🌙'],
  [/早起|起床/, '🌅'],
  [/冥想|静坐/, '🧘'],
  [/运动|健身|锻炼|瑜伽/, '💪'],
  [/单词|英语|学/, '📚'],
  [/写|日记/, '📝'],
]
/**
 * The first matching pattern wins, so the order of `ICONS` decides: 睡前阅读 contains both 读 and 睡 and
 * gets 📖, because that pattern stands before 🌙. A name without a match gives undefined.
 */
const iconFor = (name: string) => ICONS.find(([about]) => about.test(name))?.[1]
const paceOf = ({ frequencyType, weeklyTarget }: Habit) =>
  frequencyType === 'weekly' ? `每周 ${weeklyTarget} 次` : '每天'

export const createHabitTool = tool({
  name: 'create_habit',
  description: '建一个要打卡的习惯',
  input: z.object({
    name: naming,
    weeklyTarget: z.number().int().min(1).max(7).optional(),
    reminderTime: time.optional(),
    description: z.string().optional(),
  }),
  run({ world, userId, clientId }, { name, weeklyTarget, reminderTime, description }) {
    // Without the plugin, the user couldn't open the new habit, and would get no reminders.
    if (!isPluginOn(world, userId, 'habits')) throw badRequest('「习惯打卡」插件关着，打开以后我就能建')
    // Without `weeklyTarget` the habit is stored as daily with a target of 7; with 3 it is weekly
    // with a target of 3. The reminder is switched on exactly when a time was given.
    const fields = {
      name,
      icon: iconFor(name),
      description,
      frequencyType: weeklyTarget ? 'weekly' : 'daily',
      weeklyTarget: weeklyTarget ?? 7,
      reminderEnabled: !!reminderTime,
      reminderTime,
    }
    // A repeated request carries the same `clientId`, so the habit it made before is changed
    // instead of a second one being created. Without a `clientId` nothing is looked up and a new
    // habit is created.
    const known =
      clientId &&
      habitsOf(world)
        .all(userId)
        .find((habit) => habit.clientId === clientId)
    const habit = known ? changeHabit(world, known, fields) : createHabit(world, userId, { ...fields, clientId })
    const reminder = reminderTime ? `，${reminderTime} 提醒你` : ''
    // The pace is read from the saved habit, not from the input. A given description takes the
    // place of the closing hint.
    const said = `${quoted(name)}建好了，${paceOf(habit)}打卡${reminder}。${description ?? '做完说一声“打卡”就行。'}`
    return { said, data: habit, card: { event: 'habit_created', card: { ...habit, type: 'habit' } } }
  },
})

export const checkInHabits = tool({
  name: 'check_in_habit',
  description: '给习惯打卡，也能补最近几天的',
  input: z.object({ ids: z.array(z.string()).min(1), date: day.optional() }),
  run({ world, userId }, { ids, date }) {
    // The check-ins run one after another before the tracker is built, so that the streak below
    // can count them. If one throws, those before it have already run.
    const credits = ids.reduce((sum, id) => sum + checkIn(world, userId, id, date).creditReward, 0)
    const { describe, today } = habitTracker(world, userId)
    const habits = ids.map((id) => describe(findOwn(habitsOf(world), userId, id)))
    const titles = listTitles(
      habits.map(({ name }) => name),
      '个',
    )
    // The schema demands at least one id, so there is a first habit; the cast tells the compiler
    // so.
    const [{ currentStreak }, ...others] = habits as [(typeof habits)[0]]
    // A date other than today is a late check-in and is named, such as 昨天的卡补上了. No date, or
    // today's, counts as an ordinary one.
    const when = date && date !== today ? `${nameOfDay(today, date)}的卡补上了` : '打卡成功'
    // The streak is told for a single habit and from 2 days on; with several habits it would be
    // unclear whose streak is meant.
    const streak = !others.length && currentStreak > 1 ? `，连续 ${currentStreak} 天了` : ''
    return { said: `${titles}${when}${streak}。${credits ? `得了 ${credits} 积分。` : ''}` }
  },
})

export const changeHabitTool = tool({
  name: 'change_habit',
  description: '给习惯改名，或改成每周几次、每天、几点提醒',
  input: z.object({
    id: z.string(),
    name: naming.optional(),
    weeklyTarget: z.number().int().min(1).max(7).optional(),
    reminderTime: time.optional(),
  }),
  run({ world, userId }, { id, name, weeklyTarget, reminderTime }) {
    const known = findOwn(habitsOf(world), userId, id, '习惯')
    // Fields that weren't given are left out of the change altogether, rather than passed as
    // undefined. A new name brings a newly chosen icon. A target of 3 makes the habit weekly, 7
    // makes it daily. A time also switches the reminder on; no input here switches it off.
    const habit = changeHabit(world, known, {
      ...(name && { name, icon: iconFor(name) }),
      ...(weeklyTarget && { weeklyTarget, frequencyType: weeklyTarget < 7 ? 'weekly' : 'daily' }),
      ...(reminderTime && { reminderTime, reminderEnabled: true }),
    })
    const changes = [
      name && `改名叫${quoted(name)}了`,
      weeklyTarget && `改成${paceOf(habit)}了，慢慢来`,
      reminderTime && `改成 ${reminderTime} 提醒你打卡了`,
    ].filter(Boolean)
    // A rename already mentions the new name in its own part, so the sentence opens with the
    // habit's name only if it wasn't renamed.
    return { said: `${name ? '' : quoted(habit.name)}${changes.join('，')}。`, data: habit }
  },
})

export const deleteHabit = tool({
  name: 'delete_habit',
  description: '删除习惯，等用户确认',
  input: z.object({ id: z.string() }),
  run({ world, userId, sessionId }, { id: habitId }) {
    const name = quoted(findOwn(habitsOf(world), userId, habitId, '习惯').name)
    const operation = { type: 'delete_habit', summary: `删除习惯${name}`, payload: { habitId } }
    // Nothing is deleted here. The proposal carries the habit's id, and its own id goes back with
    // the answer so that the user can confirm it.
    const { id: proposalId } = propose(world, userId, { sessionId, operations: [operation] })
    return { said: `${name}删掉就找不回来了，打过卡的日子还留在日历上。你点了确认我才删。`, proposalId }
  },
})

export const tellHabits = tool({
  name: 'tell_habits',
  description: '说说今天打卡了没有、坚持了多久；给出日期，就数那几天打卡几次',
  input: z.object({ from: day.optional(), to: day.optional() }),
  // Days are compared as strings, and '9999' sorts after the days of earlier years, so a missing
  // `to` leaves the span open. `to` has no effect without `from`.
  run({ world, userId }, { from, to = '9999' }) {
    const { describe, daysOf, today } = habitTracker(world, userId)
    // Habits that are inactive or start after today are left out, as nothing is due for them yet.
    const habits = habitsOf(world)
      .all(userId)
      .map(describe)
      .filter(({ isActive, startDate }) => isActive && (!startDate || startDate <= today))
    if (!habits.length) return { said: '还没有要打卡的习惯。想养成哪一个，说一句就好。' }
    const lines = habits.map((habit) => {
      const { id, name, todayChecked, currentStreak, frequencyType, weeklyCount, weeklyTarget } = habit
      // Both ends count: from 2025-03-01 to 2025-03-03, check-ins on the 1st, 3rd and 4th give 2.
      if (from) return `${quoted(name)}打卡 ${[...daysOf(id)].filter((date) => date >= from && date <= to).length} 次`
      // A streak of 0 stays the number 0 here, and `filter(Boolean)` below drops it, so 连续 0 天 is
      // never said.
      const kept =
        frequencyType === 'weekly'
          ? `这周 ${weeklyCount}/${weeklyTarget} 次`
          : currentStreak && `连续 ${currentStreak} 天`
      return [`${quoted(name)}今天${todayChecked ? '打卡了' : '还没打卡'}`, kept].filter(Boolean).join('，')
    })
    const [only, ...others] = lines
    const data = habits.map(({ id, name }) => ({ id, name }))
    return { said: others.length ? lines.map((line) => `- ${line}`).join('\n') : `${only}。`, data }
  },
})

/** Each habit with the days of the last week on which it was missed. The habit that was missed most comes first. */
function missedLastWeek({ world, userId }: Pick<ToolContext, 'world' | 'userId'>) {
  const { describe, daysOf, today } = habitTracker(world, userId)
  const clock = userClock(world, userId)
  // Today and the six days before it, oldest first, which keeps the missed weekdays in order of
  // time.
  const week = [6, 5, 4, 3, 2, 1, 0].map((ago) => dayAfter(today, -ago))
  return habitsOf(world)
    .all(userId)
    .filter((habit) => describe(habit).isActive)
    .map((habit) => {
      const done = daysOf(habit.id)
      // Today isn't over yet, and days before the habit was created don't count.
      const isMissed = (date: string) => date < today && date >= clock.day(habit.createdAt) && !done.has(date)
      // `kept` may include today, while `missed` can't. For a habit created three days ago and
      // checked only on that day and today, `kept` is 2 and `missed` holds the two days between.
      return { habit, missed: week.filter(isMissed), kept: week.filter((date) => done.has(date)).length }
    })
    .sort((a, b) => b.missed.length - a.missed.length)
}

export const tellMissedDays = tool({
  name: 'tell_missed_days',
  description: '说说最近一周哪几天漏了打卡',
  input: z.object({}),
  run(context) {
    const lines = missedLastWeek(context).map(({ habit, missed, kept }) => {
      const days = missed.map(weekdayOf)
      return `- ${quoted(habit.name)}：${days.length ? `打了 ${kept} 天，漏了${days.join('、')}` : '一天没漏'}`
    })
    if (!lines.length) return { said: '还没有要打卡的习惯。想养成哪一个，说一句就好。' }
    return { said: `最近一周：\n\n${lines.join('\n')}` }
  },
})
