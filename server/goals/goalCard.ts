import type { MiddlewareHandler } from 'hono'
import { changeKeptCards } from '../assistant/keptCards.ts'
import { describeGoal, goalsOf } from '../resources/goals.ts'
import { isLiving } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

/** Stands around whatever changes a goal: its cards in the chat change with it. */
export const followGoal =
  (world: World): MiddlewareHandler<SignedIn> =>
  async (c, next) => {
    const id = c.req.param('id')!
    const find = () => goalsOf(world).find(c.var.userId, id)
    const before = find()
    await next()
    const goal = find()
    // Its todos lie below the same address.
    if (goal === before) return
    changeKeptCards(world, c.var.userId, id, { ...(goal && describeGoal(goal)), deleted: !goal || !isLiving(goal) })
  }
