/** The cards for "#card". What the app can open is a real record, and the others are samples. */
import { FEATURES } from '../features.ts'
import { sampleGoal, sampleTodos } from './sampleRecords.ts'
import type { CardMaker } from './Scene.ts'

const OWN_CARDS: Record<string, CardMaker> = {
  goal: sampleGoal,
  todo: sampleTodos,
}

export const cardMakers = (): Record<string, CardMaker> =>
  Object.assign(Object.create(null), OWN_CARDS, ...FEATURES.map(({ cards }) => cards))
