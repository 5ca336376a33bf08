/** Cards by their script name. What the app can open is a real record; the others are specimens. */
import { FEATURES } from '../features.ts'
import { createDiary, createGoal, createTodos, specimen, type CardMaker } from './newRecords.ts'

const OWN_CARDS: Record<string, CardMaker> = {
  diary: createDiary,
  goal: createGoal,
  todo: createTodos,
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
}

export const cardMakers = (): Record<string, CardMaker> =>
  Object.assign(Object.create(null), OWN_CARDS, ...FEATURES.map(({ cards }) => cards))
