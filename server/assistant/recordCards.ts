/** Cards about records that really exist, so that the app can do with them what it offers. */
import { dayKey } from '../dayKey.ts'
import { mediaOf } from '../media.ts'
import { callRecordsOf } from '../resources/callRecords.ts'
import { driveProposalsOf, goalProposalsOf } from '../resources/changeProposals.ts'
import { driveFoldersOf } from '../resources/driveFolders.ts'
import { discuss } from '../resources/experts.ts'
import { goalsOf } from '../resources/goals.ts'
import { discussionsOf } from '../resources/goalTeams.ts'
import { habitsOf } from '../resources/habits.ts'
import { scheduleTasksOf } from '../resources/scheduleTasks.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { isLiving } from '../resources/trash.ts'
import { createGoal, specimen, type CardMaker } from './newRecords.ts'
import { playTune } from './playTune.ts'

const DAY_MS = 24 * 3600_000

/**
 * The stored record is spread into the card, so the card carries the id by which later changes
 * find it. `type` comes after the spread and therefore wins over a field of that name in the
 * record.
 */
const habit: CardMaker = ({ world, turn }) => ({
  event: 'habit_created',
  card: {
    ...habitsOf(world).insert(turn.userId, {
      name: '早睡',
      icon: '🌙',
      frequencyType: 'daily',
      weeklyTarget: 7,
      isActive: true,
      creditReward: 5,
    }),
    type: 'habit',
  },
})

const schedule: CardMaker = ({ world, turn }) => {
  // The date string names no zone, so `Date` reads it in the zone of the server process, and
  // `toISOString` turns it into UTC. In a process at UTC+8, 21:30 is stored as 13:30Z.
  const task = scheduleTasksOf(world).insert(turn.userId, {
    title: '每晚回顾今天',
    enabled: true,
    triggerType: 'time',
    scheduleText: '每天 21:30',
    nextRunAt: new Date(`${dayKey()}T21:30:00`).toISOString(),
  })
  return { event: 'schedule_task_created', card: { ...task, type: 'schedule_task', remainingSlots: 4 } }
}

const breakthrough: CardMaker = ({ world, turn }) => {
  // Three days back must agree with `overdueDays: 3` on the card below; change both together.
  const date = dayKey(Date.now() - 3 * DAY_MS)
  const fields = newTodo({ title: '预约周末的牙医', date, order: 0 }, null)
  const { id, title } = todosOf(world).insert(turn.userId, fields)
  const card = { type: 'breakthrough', id, todoId: id, title, goalId: null, goalTitle: '', overdueDays: 3, date }
  return { event: 'breakthrough_card', card: { ...card, reason: '已经推迟了两次，先打一个电话就好。', handled: false } }
}

const driveProposal: CardMaker = ({ world, turn }) => {
  const files = mediaOf(world).all(turn.userId)
  // Takes at most the last seven files that are living and lie in no folder. With none, `moves` is
  // empty and the proposal is still stored.
  const loose = files.filter((file) => isLiving(file) && !file.folderId).slice(-7)
  // The folder's name is this path without its first three characters, `照片/`: `照片/2026` gives
  // `2026`. Another parent folder needs another number in `slice`.
  const to = `照片/${new Date().getFullYear()}`
  // Only the proposal is stored here, as pending. The files keep their folders.
  const proposal = driveProposalsOf(world).insert(turn.userId, {
    status: 'pending',
    folders: [{ name: to.slice(3), path: to }],
    moves: loose.map(({ id, filename }) => ({ fileId: id, filename, from: '我的网盘', to })),
    privates: [],
    applied: null,
    errors: [],
  })
  const card = { ...proposal, type: 'drive_change_proposal', summary: '把散落的文件收进一个文件夹' }
  return { event: 'drive_change_proposal_created', card }
}

const goalProposal: CardMaker = (stage) => {
  // A proposal needs a goal to refer to, so one is created first. Its own event is dropped and
  // only its card is read. The goal must come with at least one key result, since `first` is used
  // below without a check.
  const { card: goal } = createGoal(stage)
  const [first] = goal.keyResults as { id: string; text: string }[]
  const proposal = goalProposalsOf(stage.world).insert(stage.turn.userId, {
    goalId: String(goal.id),
    status: 'pending',
    items: [{ krId: first!.id, text: first!.text }],
  })
  // These texts are only on the card, not in the stored proposal, which knows the goal by its id.
  const said = { goalTitle: goal.title, reason: '这一条已经一个月没有动过，留着反而有压力。' }
  const card = { ...proposal, ...said, type: 'goal_change_proposal', kind: 'remove_key_results' }
  return { event: 'goal_change_proposal_created', card }
}

const team: CardMaker = (stage) => {
  const { world, turn } = stage
  // `createGoal` returns a card, while `discuss` is given the stored goal, so that is looked up by
  // the card's id.
  const goal = goalsOf(world).find(turn.userId, String(createGoal(stage).card.id))!
  const discussion = discussionsOf(world).insert(turn.userId, { goalId: goal.id, ...discuss(goal) })
  const { id, goalId, topic, participants, resolution } = discussion
  // The last participant is also offered as the one to invite. Without participants `guest` is
  // undefined and the list of candidates stays empty.
  const [guest] = (participants as { id: string; name: string }[]).slice(-1)
  // This card has no `id` of its own: updates of saved cards fall back to `discussionId` to find
  // its record.
  const card = { type: 'team', goalId, discussionId: id, topic, participants, resolution }
  return { event: 'team_resolution_card', card: { ...card, inviteCandidates: guest ? [guest] : [] } }
}

const directory: CardMaker = ({ world, turn }) => {
  const folders = driveFoldersOf(world)
  const name = '旅行照片'
  // A top-level folder of this name is used again, so asking for the card repeatedly doesn't pile
  // up folders. One of the same name inside another folder doesn't count.
  const known = folders.all(turn.userId).find((folder) => folder.name === name && !folder.parentId)
  const { id } = known ?? folders.insert(turn.userId, { name, parentId: null })
  const inside = mediaOf(world)
    .all(turn.userId)
    .filter((file) => file.folderId === id && isLiving(file))
  // Starts at 0, so an empty folder shows a size of 0 instead of making `reduce` throw.
  const totalSize = inside.reduce((sum, { size }) => sum + size, 0)
  return {
    event: 'directory_card',
    card: { type: 'directory', id, name, fileCount: inside.length, folderCount: 0, totalSize },
  }
}

const call: CardMaker = ({ world, turn }) => {
  const durationSec = 24
  const bytes = playTune(durationSec)
  const recording = { type: 'audio', mimeType: 'audio/wav', filename: '通话.wav', size: bytes.length }
  // The media record comes first because its id is the key under which the bytes are written, and
  // the call record then refers to the same id.
  const { id: audioFileId } = mediaOf(world).insert(turn.userId, { ...recording, duration: durationSec })
  void world.files.write(audioFileId, bytes)
  const record = callRecordsOf(world).insert(turn.userId, {
    durationSec,
    audioFileId,
    transcript: [
      { role: 'user', content: '清明我想回趟家，三天够不够' },
      { role: 'assistant', content: '够的。4 月 4 日上午走，6 日傍晚回，中间有两个整天。' },
      { role: 'user', content: '爸爸的体检报告出来了' },
      { role: 'assistant', content: '记下了，到家那天晚上提醒你看。' },
    ],
    summary: '清明三天回家，4 月 4 日上午的车。爸爸的体检报告带回来看。',
    summaryStatus: 'done',
  })
  // The recording and the summary follow.
  const { audioFileId: _, ...said } = record
  // The stored record already has its summary and is done. Only the card is set back to pending,
  // by fields that must stand after the spread to replace those of the record.
  return { event: 'call_card', card: { ...said, type: 'call', summary: '', summaryStatus: 'pending' } }
}

/**
 * The fields passed in come last, so they can replace the default day and time, as the income
 * example below does with 2025-12-30 and 17:05.
 */
const finance = (fields: object): CardMaker =>
  specimen('finance_created', 'finance', { date: dayKey(), time: '12:26', ...fields })

/**
 * The id is derived from the day, so two cards for one day have the same id: 2026-03-05 gives
 * `digest-2026-03-05`. The default day is worked out at each call.
 */
export const digestCard = (date = dayKey()) => ({
  type: 'daily_digest',
  id: `digest-${date}`,
  date,
  status: 'ready',
  intro: '昨晚你写到江上的雾，今天挑的都离水不远。',
  book: { kind: 'book', bookTitle: '瓦尔登湖', author: '梭罗', reason: '写清晨湖面的那一章，和你昨晚那段很近' },
  articles: [
    { title: '滨江步道三期本周末开放', comment: '离你常走的那段只隔一座桥' },
    { title: '起雾的早晨，跑步要不要改时间', comment: '能见度低时靠内侧跑就好' },
  ],
})

/**
 * The keys are the words that follow `#card ` in a chat message, such as `#card goal-change`. They
 * may differ from the card's `type`: `expense` and `finance` both make finance cards.
 */
export const RECORD_CARDS: Readonly<Record<string, CardMaker>> = {
  habit,
  schedule,
  breakthrough,
  drive: driveProposal,
  'goal-change': goalProposal,
  team,
  call,
  directory,
  expense: finance({
    amount: 32,
    financeType: 'expense',
    category: '餐饮',
    subCategory: '午餐',
    description: '巷口牛肉面',
    location: '滨江路',
  }),
  finance: finance({ amount: 1234.5, financeType: 'income', category: '兼职', date: '2025-12-30', time: '17:05' }),
  // Wrapped in a function, so that the day is that of the request and not that on which the module
  // was loaded.
  digest: () => ({ event: 'daily_digest_card', card: digestCard() }),
}
