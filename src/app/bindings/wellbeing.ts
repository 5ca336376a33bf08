import type { FeatureBindings } from './FeatureBindings'
import { card, page } from './lazyParts'

export const wellbeing: FeatureBindings = {
  pages: {
    '/assessment': page(
      () => import('@/wellbeing/assessment/PsychologicalAssessmentPage'),
      'PsychologicalAssessmentPage',
    ),
    '/mindfulness': page(() => import('@/wellbeing/mindfulness/page/MindfulnessPage'), 'MindfulnessPage'),
  },
  cards: {
    meditation: card(() => import('@/wellbeing/mindfulness/MeditationCard'), 'MeditationCard'),
    workout: card(() => import('@/wellbeing/workouts/WorkoutCard'), 'WorkoutCard'),
  },
}
