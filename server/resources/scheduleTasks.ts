import type { World } from '../World.ts'
import { collection } from './collection.ts'

interface ScheduleTaskFields {
  title: string
  enabled: boolean
  /** "time" or "event" */
  triggerType: string
  scheduleText: string
  nextRunAt: string | null
}

export const scheduleTasksOf = (world: World) => world.records.table<ScheduleTaskFields>('scheduleTasks')

/** What 小汐 does by the clock. */
export const scheduleTaskRoutes = (world: World) =>
  collection(scheduleTasksOf(world), { defaults: () => ({ enabled: true, triggerType: 'time', nextRunAt: null }) })
