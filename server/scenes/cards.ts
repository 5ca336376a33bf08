/** The cards for "#card". Cards that the app can open belong to real records, the others are samples. */
import { FEATURES } from '../features.ts'
import { sampleGoal, sampleTodos } from './sampleRecords.ts'
import type { CardMaker } from './Scene.ts'

const OWN_CARDS: Record<string, CardMaker> = {
  goal: sampleGoal,
  todo: sampleTodos,
}

export const cardMakers = (): Record<string, CardMaker> =>
  Object.assign(Object.create(null), OWN_CARDS, ...FEATURES.map(({ cards }) => cards))
