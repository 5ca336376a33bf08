/** Training courses; so far those in the trash. */
import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { trashRoutes, type Deletable } from './trash.ts'

interface WorkoutFields extends Deletable {
  title: string
  category?: string
  steps: unknown[]
}

export function workoutRoutes(world: World) {
  const table = world.records.table<WorkoutFields>('workoutPlans')
  const trash = trashRoutes(table, ({ steps, ...plan }) => ({ ...plan, stepCount: steps.length }))
  return new Hono<SignedIn>().route('/plans', trash).route('/', trash)
}
