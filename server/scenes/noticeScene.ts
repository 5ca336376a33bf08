import { digestNotice } from '../assistant/digestCard.ts'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { scheduleCard } from '../features/cloudtasks.ts'
import { habitCard } from '../features/plugins.ts'
import { addMessage, type MessageFields } from '../messages.ts'
import { readyDigest } from '../resources/dailyDigest.ts'
import { habitsOf } from '../resources/habits.ts'
import { sampleGoal } from './sampleRecords.ts'
import type { Scene } from './Scene.ts'

const TEXTS: Readonly<Record<string, string>> = {
  goal_milestone: '这周跑了三次，共 12.4 公里。还差 36 公里，照现在的节奏月底能到。',
  evening_review:
    '一、做成的事：季度复盘初稿交了，跑了 4.2 公里。二、待核实：牙医约在周六上午还是下午。三、明天只做一件事：把访谈记录整理完。',
  schedule_task: `## 一周随记\n\n${'- 周三傍晚在江边走了四十分钟，想好了花架放哪里。\n'.repeat(24)}`,
  habit_reminder: '该打卡啦',
}

/** The fields that only some kinds of notices have. */
function detailsOf(writer: ReplyWriter, noticeType: string): Partial<MessageFields> {
  const { world, turn } = writer
  if (noticeType.startsWith('goal_')) {
    const { id, title } = sampleGoal(writer).card
    return { noticeGoals: [{ id, title }] }
  }
  if (noticeType === 'schedule_task') return { noticeTask: scheduleCard(writer).card }
  if (noticeType === 'daily_digest') return digestNotice(readyDigest(world, turn.userId))
  if (noticeType !== 'habit_reminder') return {}
  if (!habitsOf(world).all(turn.userId).length) habitCard(writer)
  return { noticeHabits: habitsOf(world).all(turn.userId) }
}

export const noticeScene: Scene = {
  about: '系统通知，后面可跟种类和多少小时以前，例如 habit_reminder 23',
  async play(writer, rest) {
    const { world, turn } = writer
    const [noticeType = '', hours] = rest.split(/\s+/)
    const content = TEXTS[noticeType] ?? '这是一条系统通知，说的是你关心的一件小事。'
    addMessage(world, turn.userId, {
      role: 'assistant',
      sessionId: turn.sessionId,
      content,
      noticeType: noticeType || 'system',
      ...(hours && { createdAt: new Date(Date.now() - Number(hours) * 3600_000).toISOString() }),
      ...detailsOf(writer, noticeType),
    })
    await writer.say('通知已经送到了。')
  },
}
