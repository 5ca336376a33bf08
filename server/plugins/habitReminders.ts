/** Sends a message in the chat if a habit isn't done yet at the time that the user has set for its reminder. */
import { addMessage } from '../messages.ts'
import { habitsOf, habitTracker, type Habit } from '../resources/habits.ts'
import type { World } from '../World.ts'
import { isPluginOn } from './switchedPlugins.ts'

export function remindOfHabits(world: World, now: number): void {
  const habits = habitsOf(world)
  const byUser = new Map<string, Habit[]>()
  for (const habit of habits.ofAllUsers())
    if (habit.reminderEnabled && habit.reminderTime)
      byUser.set(habit.userId, [...(byUser.get(habit.userId) ?? []), habit])

  for (const [userId, waiting] of byUser) {
    const { today, time, describe } = habitTracker(world, userId, now)
    const due = waiting.filter(({ reminderTime, remindedOn }) => remindedOn !== today && reminderTime! <= time)
    // Stored before the message is sent. If the server is killed in between, one reminder is lost, but none is sent
    // twice.
    for (const habit of due) habits.update(habit, { remindedOn: today })
    const toDo = due.filter((habit) => isOpenToday(describe(habit), today))
    if (!toDo.length || !isPluginOn(world, userId, 'habits')) continue
    addMessage(world, userId, {
      role: 'assistant',
      content: '该打卡啦',
      noticeType: 'habit_reminder',
      noticeHabits: toDo.map(({ id, name, icon }) => ({ id, name, icon })),
    })
  }
}

/** Whether the habit is still open: not done today and, for a weekly habit, not often enough this week. */
export function isOpenToday(habit: ReturnType<ReturnType<typeof habitTracker>['describe']>, today: string): boolean {
  const { isActive, startDate, todayChecked, frequencyType, weeklyCount, weeklyTarget = 1 } = habit
  if (!isActive || todayChecked || (startDate && startDate > today)) return false
  return frequencyType !== 'weekly' || weeklyCount < weeklyTarget
}
