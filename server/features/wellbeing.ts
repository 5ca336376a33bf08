import { Hono } from 'hono'
import { specimen } from '../assistant/newRecords.ts'
import { workoutRoutes } from '../resources/workouts.ts'
import type { SignedIn } from '../session.ts'
import { assessmentRoutes } from '../wellbeing/assessments.ts'
import { guidanceClipRoutes, mindfulnessRoutes } from '../wellbeing/mindfulness.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const wellbeing: ServerFeature = {
  openRoutes: guidanceClipRoutes,
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/workout', workoutRoutes(world))
      .route('/psychological', mindfulnessRoutes(world))
      .route('/psychological', assessmentRoutes()),
  cards: {
    workout: specimen('workout_created', 'workout', {
      title: '十分钟肩颈放松',
      category: '拉伸',
      stepCount: 5,
      plannedSeconds: 600,
      coverUrl: null,
      mediaJobPending: false,
    }),
    meditation: () => ({
      event: 'meditation_card',
      card: {
        type: 'meditation',
        exerciseId: 'breathing',
        title: '三分钟呼吸',
        durationSeconds: 180,
        description: '跟着节奏，慢慢呼气。',
      },
    }),
  },
}
