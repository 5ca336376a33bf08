/** The plan for a day, and help with todos that are put off again and again. */
import { Hono } from 'hono'
import { asText, readBody } from '../http/readRequest.ts'
import { addMessage, messagesOf, type Message } from '../messages.ts'
import { goalOf, listGoals } from '../resources/goals.ts'
import type { Todo } from '../resources/todos.ts'
import type { SignedIn } from '../session.ts'
import { openSteps } from '../steward/goalDays.ts'
import { openTodos } from '../todos/openTodos.ts'
import { daysBetween, userClock } from '../userClock.ts'
import type { World } from '../World.ts'

/** A todo that is overdue by this many days is stuck. */
const STUCK_DAYS = 2

/**
 * The id of the question is the id of the todo. Otherwise the server couldn't tell which todo the user's answer is
 * about.
 */
export const questionsOf = (todoId: string) => [
  {
    id: todoId,
    text: '今天能给它留多少时间？',
    options: [
      { value: '600', label: '十分钟' },
      { value: '1800', label: '半小时' },
    ],
  },
]

/** The fields of a stuck todo's card that follow the todo. */
export function describeStuckTodo(world: World, todo: Todo) {
  const goal = goalOf(world, todo)
  return { title: todo.title, completed: todo.completed, goalId: goal?.id ?? null, goalTitle: goal?.title ?? '' }
}

export function dayPlanRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  const overdueTodos = (userId: string, date: string, days: number) =>
    openTodos(world, userId)
      .filter((todo) => daysBetween(todo.date, date) >= days)
      .sort((a, b) => a.date.localeCompare(b.date))

  routes.post('/today-plan/recommend', async (c) => {
    const clock = userClock(world, c.var.userId)
    const date = asText((await readBody(c)).date) || clock.day()
    const moved = overdueTodos(c.var.userId, date, 1)
      .filter((todo) => daysBetween(todo.date, date) <= 7)
      .map((todo) => ({
        action: 'reschedule',
        title: todo.title,
        goalId: todo.goalId,
        estimatedSeconds: todo.estimatedSeconds ?? 900,
        sourceTodoId: todo.id,
        sourceDate: todo.date,
      }))
    const steps = listGoals(world, c.var.userId)
      .filter(({ isActive }) => isActive)
      .flatMap((goal) =>
        openSteps(goal)
          .slice(0, 1)
          .map((title) => ({ action: 'create', title, goalId: goal.id, estimatedSeconds: 1800 })),
      )
      .map((step, at) => {
        const hour = 10 + at * 4
        // A step gets no time that has already passed today.
        const isAhead = clock.at(date, `${hour}:00`) > Date.now()
        return isAhead ? { ...step, time: `${hour}:00`, endTime: `${hour}:30` } : step
      })
    const recommendations = [...steps.slice(0, 2), ...moved.slice(0, 2)]
    return c.json({ summary: recommendations.length ? '先做要动脑的，零碎的放在后面。' : '', recommendations })
  })

  const offers = world.records.table<{ todoId: string; day: string }>('breakthroughs')
  const cardOf = ({ card }: Message) => card as { type?: string; todoId?: string } | undefined
  const breakthroughsOf = (userId: string) =>
    messagesOf(world)
      .all(userId)
      .filter((message) => cardOf(message)?.type === 'breakthrough')
  routes.post('/breakthrough/recommend', async (c) => {
    const { userId } = c.var
    const today = asText((await readBody(c)).date) || userClock(world, userId).day()
    // The home page sends this request each time it is opened. The server offers one todo a day, and another one after
    // the user has handled it. No todo is offered twice, even if its card was deleted.
    const offered = offers.all(userId)
    const known = [...offered, ...breakthroughsOf(userId).map(cardOf)].map((each) => each?.todoId)
    const todo = overdueTodos(userId, today, STUCK_DAYS).find(({ id }) => !known.includes(id))
    if (!todo || offered.some(({ day }) => day === today)) return c.json({ status: 'none' })
    const { id: todoId, date } = todo
    offers.insert(userId, { todoId, day: today })
    const card = { type: 'breakthrough', id: todoId, todoId, ...describeStuckTodo(world, todo), date, handled: false }
    const message = addMessage(world, userId, {
      role: 'assistant',
      type: 'card',
      card: {
        ...card,
        overdueDays: daysBetween(date, today),
        reason: '拆小一点，就好开始。',
        questions: questionsOf(todoId),
      },
    })
    return c.json({ status: 'created', messageId: message.id, card: message.card, createdAt: message.createdAt })
  })
  routes.post('/breakthrough/:todoId/confirm', (c) => {
    const id = c.req.param('todoId')
    // Right after this, the app asks for another todo. The server offers only one a day, so this one must no longer
    // count as today's.
    for (const offer of offers.all(c.var.userId)) if (offer.todoId === id) offers.update(offer, { day: '' })
    const messages = breakthroughsOf(c.var.userId).filter((message) => cardOf(message)?.todoId === id)
    for (const message of messages) messagesOf(world).update(message, { card: { ...cardOf(message), handled: true } })
    return c.json({ message: 'ok' })
  })
  return routes
}
