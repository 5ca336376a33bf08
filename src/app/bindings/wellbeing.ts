import type { FeatureBindings } from './FeatureBindings'
import { card, page } from './lazyParts'

export const wellbeing: FeatureBindings = {
  pages: {
    '/assessment': page(
      () => import('@/wellbeing/assessment/PsychologicalAssessmentPage'),
      'PsychologicalAssessmentPage',
    ),
    '/mindfulness': page(() => import('@/wellbeing/mindfulness/page/MindfulnessPage'), 'MindfulnessPage'),
    '/health': page(() => import('@/wellbeing/health/HealthPage'), 'HealthPage'),
    '/workout': page(() => import('@/wellbeing/workouts/list/WorkoutListPage'), 'WorkoutListPage'),
    '/workout/play': page(() => import('@/wellbeing/workouts/player/WorkoutPlayerPage'), 'WorkoutPlayerPage'),
    '/workout/editor': page(() => import('@/wellbeing/workouts/editor/WorkoutEditorPage'), 'WorkoutEditorPage'),
    '/workout/clip': page(() => import('@/wellbeing/workouts/clip/ClipTrimPage'), 'ClipTrimPage'),
    '/workout/share': page(() => import('@/wellbeing/workouts/sharing/SharedWorkoutPage'), 'SharedWorkoutPage'),
  },
  outboxSenders: {
    'relaxation-session': async () => (await import('@/wellbeing/mindfulness/recordPractice')).sendWaitingPractice,
    'workout-session': async () => (await import('@/wellbeing/workouts/player/recordRun')).sendWaitingRun,
  },
  cards: {
    meditation: card(() => import('@/wellbeing/mindfulness/MeditationCard'), 'MeditationCard'),
    workout: card(() => import('@/wellbeing/workouts/WorkoutCard'), 'WorkoutCard'),
  },
}
