import type { FeatureBindings } from './FeatureBindings'
import { card } from './lazyParts'

export const wellbeing: FeatureBindings = {
  cards: {
    meditation: card(() => import('@/wellbeing/mindfulness/MeditationCard'), 'MeditationCard'),
    workout: card(() => import('@/wellbeing/workouts/WorkoutCard'), 'WorkoutCard'),
  },
}
