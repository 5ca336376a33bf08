import { Hono } from 'hono'
import type { CardMaker } from '../assistant/newRecords.ts'
import { projectConversationRoutes, projectTurnRoutes } from '../cloudtasks/projects/conversationRoutes.ts'
import { projectRoutes } from '../cloudtasks/projects/projectRoutes.ts'
import { remoteJobRoutes } from '../cloudtasks/routes.ts'
import { workOnTasks } from '../cloudtasks/worker.ts'
import { dayKey } from '../dayKey.ts'
import { scheduleTaskRoutes, scheduleTasksOf } from '../resources/scheduleTasks.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const scheduleCard: CardMaker = ({ world, turn }) => {
  const task = scheduleTasksOf(world).insert(turn.userId, {
    title: '每晚回顾今天',
    enabled: true,
    triggerType: 'time',
    scheduleText: '每天 21:30',
    nextRunAt: new Date(`${dayKey()}T21:30:00`).toISOString(),
  })
  return { event: 'schedule_task_created', card: { ...task, type: 'schedule_task', remainingSlots: 4 } }
}

export const cloudtasks: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      // No cloud task makes pictures beside its texts.
      .get('/remote-jobs/artifact-assets', (c) => c.json({ assets: [] }))
      .route('/remote-jobs', remoteJobRoutes(world))
      .route('/projects', projectRoutes(world))
      .route('/project-conversations', projectConversationRoutes(world))
      .route('/project-turns', projectTurnRoutes(world))
      .route('/schedule-tasks', scheduleTaskRoutes(world)),
  tick: workOnTasks,
  cards: { schedule: scheduleCard },
}
