import { Hono } from 'hono'
import { noticeScene } from '../assistant/noticeScene.ts'
import { RECORD_CARDS } from '../assistant/recordCards.ts'
import { changeProposalRoutes } from '../resources/changeProposals.ts'
import { habitRoutes } from '../resources/habits.ts'
import { scheduleTaskRoutes } from '../resources/scheduleTasks.ts'
import { teamDecisionRoutes } from '../resources/teamDecisions.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const assistantCards: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/', changeProposalRoutes(world))
      .route('/', teamDecisionRoutes(world))
      .route('/habits', habitRoutes(world))
      .route('/schedule-tasks', scheduleTaskRoutes(world)),
  scenes: { '#notice': noticeScene },
  cards: RECORD_CARDS,
}
