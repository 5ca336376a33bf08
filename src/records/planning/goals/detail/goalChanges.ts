import type { Goal, GoalInput, KeyResult } from '@/services/GoalsApi'
import { progressOf } from '../data/goalNumbers'

/** What can be written in a goal. */
export type GoalTextField = 'title' | 'description' | 'targetDate' | 'why' | 'how' | 'what'

/** One text of a goal, those of its key results included. */
export type GoalField = GoalTextField | `kr-${string}`

/** What was changed here and has not been saved yet. */
export type GoalChanges = Partial<Pick<Goal, GoalTextField | 'keyResults'>>

const keyResultOf = (field: GoalField): string | undefined => (field.startsWith('kr-') ? field.slice(3) : undefined)

export function textOf(goal: Goal, field: GoalField): string {
  const id = keyResultOf(field)
  if (id === undefined) return goal[field as GoalTextField] ?? ''
  return goal.keyResults.find((each) => each.id === id)?.text ?? ''
}

export function changeOf(goal: Goal, field: GoalField, text: string): GoalChanges {
  const id = keyResultOf(field)
  if (id === undefined) return { [field]: text }
  return { keyResults: changeKeyResult(goal.keyResults, id, { text }) }
}

export const changeKeyResult = (keyResults: readonly KeyResult[], id: string, change: Partial<KeyResult>) =>
  keyResults.map((each) => (each.id === id ? { ...each, ...change } : each))

/** All texts go together; the key results only if they were changed here, or a tick of another device would be undone. */
export function contentOf(goal: Goal, { keyResults }: GoalChanges): Partial<GoalInput> {
  const { title, description, targetDate, why, how, what } = goal
  return {
    title,
    description,
    targetDate,
    why,
    how,
    what,
    ...(keyResults && {
      keyResults: goal.keyResults.map(({ id, text, completed }, order) => ({ id, text, completed, order })),
    }),
  }
}

/** The changes that a save did not carry, because they came while it was on its way. */
export const changesSince = (changes: GoalChanges, sent: GoalChanges): GoalChanges =>
  Object.fromEntries(
    Object.entries(changes).filter(([field, value]) => sent[field as keyof GoalChanges] !== value),
  ) as GoalChanges

/** An answer made on this device lacks what only the server knows. */
export const takeAnswer = (known: Goal, answer: Goal): Goal => ({
  ...known,
  completedDate: undefined,
  ...answer,
  progress: answer.progress ?? (answer.keyResults.length ? progressOf(answer.keyResults) : known.progress),
})
