/** Cards by their script name. What the app can open is a real record; the others are specimens. */
import { FEATURES } from '../features.ts'
import { createGoal, createTodos, type CardMaker } from './newRecords.ts'

const OWN_CARDS: Record<string, CardMaker> = {
  goal: createGoal,
  todo: createTodos,
}

export const cardMakers = (): Record<string, CardMaker> =>
  Object.assign(Object.create(null), OWN_CARDS, ...FEATURES.map(({ cards }) => cards))
