import { Hono } from 'hono'
import { maintainCloudPcs } from '../cloudtasks/cloudPc.ts'
import { cloudPcRoutes } from '../cloudtasks/cloudPcRoutes.ts'
import { chargeDisks } from '../cloudtasks/disk.ts'
import { projectConversationRoutes, projectTurnRoutes } from '../cloudtasks/projects/conversationRoutes.ts'
import { projectRoutes } from '../cloudtasks/projects/projectRoutes.ts'
import { remoteJobRoutes } from '../cloudtasks/routes.ts'
import { scheduleTaskRoutes } from '../cloudtasks/scheduled/routes.ts'
import { runScheduledTasks } from '../cloudtasks/scheduled/run.ts'
import {
  addScheduledTask,
  describeScheduledTask,
  scheduledTasksOf,
  slotsLeft,
  type ScheduledTask,
} from '../cloudtasks/scheduled/tasks.ts'
import { workOnTasks } from '../cloudtasks/worker.ts'
import type { CardMaker } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const scheduleCard: CardMaker = ({ world, turn: { userId } }) => {
  const task = slotsLeft(world, userId)
    ? addScheduledTask(world, userId, { title: '每晚回顾今天', requirement: '回顾今天的日记和待办', time: '21:30' })
    : scheduledTasksOf(world).all(userId).at(-1)!
  return { event: 'schedule_task_created', card: { ...describeScheduledTask(task), type: 'schedule_task' } }
}

export const cloudtasks: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      // The texts that cloud tasks write here have no picture files, so this list is always empty.
      .get('/remote-jobs/artifact-assets', (c) => c.json({ assets: [] }))
      .route('/remote-jobs', remoteJobRoutes(world))
      .route('/projects', projectRoutes(world))
      .route('/project-conversations', projectConversationRoutes(world))
      .route('/project-turns', projectTurnRoutes(world))
      .route('/cloud-pc', cloudPcRoutes(world))
      .route('/schedule-tasks', scheduleTaskRoutes(world)),
  tick(world, now) {
    workOnTasks(world, now)
    runScheduledTasks(world, now)
    maintainCloudPcs(world, now)
    chargeDisks(world, now)
  },
  cards: { schedule: scheduleCard },
  cardRecords: { scheduleTasks: (_, task: ScheduledTask) => describeScheduledTask(task) },
}
