/**
 * Tasks of the growth system. Whether a task is done is read from the records, such as focus sessions and diaries, so
 * no progress has to be stored.
 */
import { creditsOf } from '../credits.ts'
import { badRequest } from '../http/errors.ts'
import { messagesOf } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import { listWritten } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import { isJotting } from '../resources/notes.ts'
import { newTodo, todosOf, type Todo } from '../resources/todos.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { growthOf, type GrowthAward } from './growthOf.ts'

interface Option {
  id: string
  type: 'coins' | 'credits' | 'booster' | 'hidden'
  label: string
  description: string
}
interface Reward extends Partial<GrowthAward> {
  forfeited: boolean
  coins: number
  growth: number
  multiplier?: number
  rewardType?: string
  booster?: { rate: number; minutes: number }
}
interface TaskFields {
  /**
   * What the task was made for, such as a goal ("goal 17") or a day ("diary 2027-01-01"). There is only one task for
   * each origin.
   */
  origin: string
  title: string
  description: string
  category: 'main' | 'hidden' | 'ai'
  state: 'published' | 'accepted' | 'claimed' | 'rejected'
  /** The kind of record that completes the task. */
  by: 'focus' | 'diary' | 'jotting'
  grade?: string
  todoId?: string
  acceptedAt?: string
  rewardCoins: number
  rewardGrowth: number
  requireFocusSeconds?: number
  expiresAt?: string
  rewardOptions?: Option[]
  /** The reward that the user has claimed. A repeated request returns the reward again, but doesn't pay it again. */
  reward?: Reward
}
type Task = TaskFields & Stored

const BOOSTER = { rate: 2, minutes: 60 }
const CREDITS = 50
const JOTTINGS_FOR_HIDDEN = 3

const options = (coins: number): Option[] => [
  { id: 'coins', type: 'coins', label: `${coins} 枚`, description: '马上到账' },
  { id: 'credits', type: 'credits', label: `${CREDITS} 积分`, description: '可用于小汐的各项服务' },
  { id: 'booster', type: 'booster', label: '双倍加成', description: `${BOOSTER.minutes} 分钟内任务收获翻倍` },
  { id: 'hidden', type: 'hidden', label: '未知的礼物', description: '打开才知道是什么' },
]

const tasksOf = (world: World) => world.records.table<TaskFields>('systemTasks')
const isLate = ({ expiresAt }: Task) => !!expiresAt && Date.parse(expiresAt) <= Date.now()

/**
 * Returns a function that recognizes the todos of expired tasks. They no longer count as open, because nobody has to
 * catch up on them. Todos that the user has changed are not recognized, so they stay open.
 */
export function expiredTaskTodos(world: World, userId: string) {
  const clock = userClock(world, userId)
  const late = tasksOf(world).all(userId).filter(isLate)
  const tasks = new Map(late.map((task) => [task.todoId, task]))
  // Compares the fields to see whether the user has changed the todo. `updatedAt` doesn't show this, because sorting a
  // day's list updates all its todos.
  return ({ id, title, date, time, goalId }: Todo) => {
    const task = tasks.get(id)
    return !!task && title === task.title && !time && !goalId && date === clock.day(task.acceptedAt)
  }
}

export function growthTasksOf(world: World, userId: string) {
  const table = tasksOf(world)
  const clock = userClock(world, userId)
  const find = (id: string) => findOwn(table, userId, id, '任务')

  const publish = (task: Omit<TaskFields, 'state'>) => {
    const known = table.all(userId).find(({ origin }) => origin === task.origin)
    if (!known) table.insert(userId, { ...task, state: 'published' })
    // The goal was renamed.
    else if (known.title !== task.title) table.update(known, { title: task.title })
  }
  /**
   * Adds a task of the category `main` for each active goal, and one of the category `hidden` on a day with many
   * jottings. Returns the origins that are still valid: those of the active goals and of today.
   */
  function publishDue() {
    const goals = listGoals(world, userId).filter(({ isActive }) => isActive)
    const ofGoal = ({ id }: { id: string }) => `goal ${id}`
    for (const goal of goals)
      publish({
        origin: ofGoal(goal),
        title: `为「${goal.title}」专注一会儿`,
        description: '第一步不用大，先坐下来做 25 分钟。',
        category: 'main',
        by: 'focus',
        rewardCoins: 40,
        rewardGrowth: 30,
        requireFocusSeconds: 1500,
      })
    const today = clock.day()
    const ofToday = `jottings ${today}`
    const due = new Set([...goals.map(ofGoal), ofToday])
    // A task that the user hasn't accepted is removed with its goal, or when its day is over.
    for (const task of table.all(userId))
      if (/^(goal|jottings) /.test(task.origin) && !due.has(task.origin) && statusOf(task) === 'published')
        table.remove(task)
    const jottings = messagesOf(world).all(userId).filter(isJotting)
    if (jottings.filter(({ createdAt }) => clock.day(createdAt) === today).length >= JOTTINGS_FOR_HIDDEN)
      publish({
        origin: ofToday,
        title: '把今天串起来',
        description: '今天记了不少，写成一篇日记吧。',
        category: 'hidden',
        by: 'diary',
        rewardCoins: 60,
        rewardGrowth: 20,
      })
    return due
  }

  const focusedSeconds = ({ todoId }: Task): number =>
    world.records
      .table<{ todoId: string; actualSeconds?: number }>('focusSessions')
      .all(userId)
      .reduce((sum, session) => sum + (todoId && session.todoId === todoId ? (session.actualSeconds ?? 0) : 0), 0)

  function isDone(task: Task): boolean {
    const since = task.acceptedAt ?? '9999'
    if (task.by === 'focus') return focusedSeconds(task) >= (task.requireFocusSeconds ?? 1)
    // Adding to a diary counts too: the diary of the day may have been started before the task was accepted.
    if (task.by === 'diary')
      return listWritten(world, userId).some(
        ({ createdAt, writtenAt = '', date }) =>
          createdAt >= since || (writtenAt >= since && date.slice(0, 10) >= clock.day(since)),
      )
    return messagesOf(world)
      .all(userId)
      .some((message) => isJotting(message) && message.createdAt >= since)
  }

  /** The todo of a task, or `undefined` when the user has deleted it. */
  const todoOf = ({ todoId = '' }: Task) => todosOf(world).find(userId, todoId)

  function statusOf(task: Task) {
    if (task.state === 'claimed' || task.state === 'rejected') return task.state
    if (isLate(task)) return 'expired'
    if (task.state === 'accepted' && isDone(task)) return 'completed'
    // Without its todo a task can't be continued, so it is offered again.
    return todoOf(task) ? task.state : 'published'
  }
  const describe = (task: Task) => {
    const { origin: _origin, state: _state, by: _by, reward: _reward, grade, todoId: _todoId, ...fields } = task
    const status = statusOf(task)
    return {
      ...fields,
      status,
      criterion: { grade, todoId: todoOf(task)?.id },
      // A task that is accepted again starts from zero.
      focusedSeconds: status === 'published' ? 0 : focusedSeconds(task),
    }
  }

  function pay(task: Task, optionId: string): Reward {
    const option = task.rewardOptions?.find(({ id }) => id === optionId)
    if (task.rewardOptions?.length && !option) throw badRequest('请选择一份奖励')
    const growth = growthOf(world, userId)
    const type = option?.type ?? 'coins'
    const amount = { coins: task.rewardCoins, hidden: task.rewardCoins * 2, credits: 0, booster: 0 }[type]
    const paid = growth.earnCoins(amount)
    const month = clock.day().slice(0, 7)
    if (type === 'credits')
      creditsOf(world, userId).earn(CREDITS, { scene: 'system', label: '任务奖励', month, unit: '次' })
    if (type === 'booster') growth.boost(BOOSTER.rate, BOOSTER.minutes)
    growth.countTask()
    return {
      ...growth.grow(task.rewardGrowth, task.title),
      ...paid,
      forfeited: false,
      rewardType: type,
      ...(type === 'booster' && { booster: BOOSTER }),
    }
  }

  return {
    list(category?: string) {
      const due = publishDue()
      // Finished tasks are listed for one more day. If they stayed longer, the open ones would be hard to find.
      const yesterday = dayAfter(clock.day(), -1)
      // The task of an active goal is always listed. Without it, the goal would seem to be missing.
      const isShown = (task: Task) =>
        ['published', 'accepted', 'completed'].includes(statusOf(task)) ||
        due.has(task.origin) ||
        clock.day(task.updatedAt) >= yesterday
      const tasks = table.all(userId).reverse().filter(isShown).map(describe)
      return category ? tasks.filter((task) => task.category === category) : tasks
    },
    accept(id: string): void {
      const task = find(id)
      const status = statusOf(task)
      if (status === 'accepted' || status === 'completed') return
      if (status !== 'published') throw badRequest('这个任务已经不能领取了')
      const { title, requireFocusSeconds: estimatedSeconds = null } = task
      const todo = todosOf(world).insert(userId, newTodo({ title, estimatedSeconds, date: clock.day() }, null))
      // The app shows a recommended task only until the user answers. So an accepted one moves to the main tasks.
      const category = task.category === 'ai' ? 'main' : task.category
      table.update(task, { state: 'accepted', acceptedAt: new Date().toISOString(), todoId: todo.id, category })
    },
    /** Does nothing if the user has already accepted the task. */
    reject(id: string): void {
      const task = find(id)
      if (task.state === 'published') table.update(task, { state: 'rejected' })
    },
    claim(id: string, optionId: string): Reward {
      const task = find(id)
      if (task.reward) return task.reward
      if (isLate(task)) return { forfeited: true, coins: 0, growth: 0 }
      if (statusOf(task) !== 'completed') throw badRequest('任务还没有完成')
      const reward = pay(task, optionId)
      table.update(task, { state: 'claimed', reward })
      // Completes the task's todo too. Otherwise it would be overdue tomorrow.
      const todo = todoOf(task)
      if (todo && !todo.completed)
        todosOf(world).update(todo, { completed: true, completedAt: new Date().toISOString() })
      return reward
    },
    /** Offers three tasks a day, and returns those that the user hasn't answered yet. */
    recommend() {
      const today = clock.day()
      const expiresAt = new Date(clock.at(dayAfter(today, 1), '00:00')).toISOString()
      const common = { category: 'ai', expiresAt } as const
      publish({
        ...common,
        origin: `focus ${today}`,
        title: '安静地专注 25 分钟',
        description: '挑一件一直想做的事，手机放远一点。',
        by: 'focus',
        grade: 'A',
        requireFocusSeconds: 1500,
        rewardCoins: 40,
        rewardGrowth: 20,
        rewardOptions: options(40),
      })
      publish({
        ...common,
        origin: `diary ${today}`,
        title: '写下今天的一个瞬间',
        description: '三句话就够：看见了什么，想到了什么。',
        by: 'diary',
        grade: 'B',
        rewardCoins: 30,
        rewardGrowth: 15,
        rewardOptions: options(30),
      })
      publish({
        ...common,
        origin: `jotting ${today}`,
        title: '随手记一件小事',
        description: '路上的云、一句话、一口好吃的，都算。',
        by: 'jotting',
        grade: 'C',
        rewardCoins: 20,
        rewardGrowth: 10,
        rewardOptions: options(20),
      })
      const open = table.all(userId).filter((task) => task.category === 'ai' && statusOf(task) === 'published')
      return { tasks: open.map(describe) }
    },
  }
}
