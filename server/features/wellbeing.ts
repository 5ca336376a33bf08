import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import { assessmentRoutes } from '../wellbeing/assessments.ts'
import { courseFacts, createCourse } from '../wellbeing/courses/courseCard.ts'
import type { Course } from '../wellbeing/courses/courses.ts'
import { drawDuePictures } from '../wellbeing/courses/illustrate.ts'
import { openSharingRoutes, sharingRoutes } from '../wellbeing/courses/sharing.ts'
import { healthAgreementRoutes, healthRoutes } from '../wellbeing/health.ts'
import { guidanceClipRoutes, mindfulnessRoutes } from '../wellbeing/mindfulness.ts'
import { workoutRoutes } from '../wellbeing/workouts.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const wellbeing: ServerFeature = {
  openRoutes: (world) =>
    new Hono()
      .route('/', guidanceClipRoutes())
      .route('/', openSharingRoutes(world))
      .route('/', healthAgreementRoutes(world)),
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/workout', workoutRoutes(world))
      .route('/', sharingRoutes(world))
      .route('/health', healthRoutes(world))
      .route('/psychological', mindfulnessRoutes(world))
      .route('/psychological', assessmentRoutes()),
  tick: drawDuePictures,
  cardRecords: { workoutPlans: (_, course: Course) => courseFacts(course) },
  cards: {
    workout: ({ world, turn }) => createCourse(world, turn.userId),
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
