/**
 * Writes yesterday's diary, and adds its card to the chat. The message has no `noticeType`: the list of notifications
 * already contains the new diary, and would show it twice.
 */
import { nightDiaryCard, writeNightDiary } from '../diary/nightDiary.ts'
import { dayAfter } from '../userClock.ts'
import type { RoutineRun } from './dailyRoutines.ts'
import { sendProactiveMessage } from './sendProactiveMessage.ts'

export function sendDiary(run: RoutineRun): boolean {
  const { world, userId, day, key } = run
  const diary = writeNightDiary(world, userId, dayAfter(day, -1), `${userId}_${key}`)
  if (diary) sendProactiveMessage(run, key, nightDiaryCard(world, diary))
  return !!diary
}
