import type { MiddlewareHandler } from 'hono'
import { updateSavedCards } from '../assistant/savedCards.ts'
import { describeGoal, goalsOf } from '../resources/goals.ts'
import { isNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/** Middleware for routes that change a goal: it updates the goal's cards in the chat. */
export const syncGoalCards =
  (world: World): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    const id = c.req.param('id')!
    const find = () => goalsOf(world).find(c.var.userId, id)
    const before = find()
    await next()
    const goal = find()
    // This middleware also runs for requests that don't change the goal itself, but for example only its todos.
    if (goal === before) return
    updateSavedCards(world, c.var.userId, id, {
      ...(goal && describeGoal(goal)),
      deleted: !goal || !isNotDeleted(goal),
    })
  }
