/**
 * Writes yesterday's diary, and adds its card to the chat. The message has no `noticeType`, because the notification is
 * made from the card.
 */
import { nightDiaryCard, writeNightDiary } from '../diary/nightDiary.ts'
import { dayAfter } from '../userClock.ts'
import type { DutyRun } from './duties.ts'
import { say } from './say.ts'

export function bringDiary(run: DutyRun): boolean {
  const { world, userId, day, key } = run
  const diary = writeNightDiary(world, userId, dayAfter(day, -1), `${userId}_${key}`)
  if (diary) say(run, key, nightDiaryCard(world, diary))
  return !!diary
}
