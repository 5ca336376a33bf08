import { changedFields } from '@/services/changedFields'
import type { Goal, GoalInput, KeyResult } from '@/services/GoalsApi'
import { isMadeHere, mergeKeyResults, type KeyResultChanges } from '@/services/mergeKeyResults'
import { progressOf } from '../data/goalNumbers'

const NEW_ID = 'kr-'
/** The text of a new key result until it is written. */
export const NEW_TEXT = '新的关键成果'

/** What can be written in a goal. */
type GoalTextField = 'title' | 'description' | 'targetDate' | 'why' | 'how' | 'what'

/** One text of a goal, those of its key results included. */
export type GoalField = GoalTextField | `kr-${string}`

/** What was changed here and has not been saved yet. */
export type GoalChanges = Partial<Pick<Goal, GoalTextField>> & { keyResults?: KeyResultChanges }

/** A key result that was added here, until the server has named it. */
export const newKeyResultId = (): string => `${NEW_ID}${Date.now()}`
export const isNewKeyResult = ({ id }: Pick<KeyResult, 'id'>): boolean => id.startsWith(NEW_ID)

/** The id of the key result whose text it is. */
export const keyResultOf = (field: GoalField): string | undefined =>
  field.startsWith('kr-') ? field.slice(3) : undefined

export function textOf(goal: Goal, field: GoalField): string {
  const id = keyResultOf(field)
  if (id === undefined) return goal[field as GoalTextField] ?? ''
  return goal.keyResults.find((each) => each.id === id)?.text ?? ''
}

export const changeKeyResult = (keyResults: readonly KeyResult[], id: string, change: Partial<KeyResult>) =>
  keyResults.map((each) => (each.id === id ? { ...each, ...change } : each))

/** The goal with what was written here. The rest may have been changed on another device since. */
export function withChanges(saved: Goal, { keyResults, ...texts }: GoalChanges): Goal {
  return { ...saved, ...texts, ...(keyResults && { keyResults: mergeKeyResults(keyResults, saved.keyResults) }) }
}

/** Only what was changed here is sent: another device may have written the other texts. */
export const contentOf = (goal: Goal, { keyResults, ...texts }: GoalChanges): Partial<GoalInput> => ({
  ...texts,
  ...(keyResults && {
    keyResults: goal.keyResults.map(({ id, text, completed }, order) => ({ id, text, completed, order })),
  }),
})

export type WrittenRow = Pick<KeyResult, 'id'> & Partial<KeyResult>

/**
 * What was written and ticked in the key results, when that is all: not if some were added, removed or moved, or have no
 * name at the server yet.
 */
export function writtenRows({ keyResults }: GoalChanges): WrittenRow[] | undefined {
  const { before, after } = keyResults ?? { before: [], after: [] }
  const isSame = (own: KeyResult, at: number) => own.id === before[at]?.id && !isMadeHere(own)
  if (after.length !== before.length || !after.every(isSame)) return undefined
  return after.flatMap(({ id, text, completed }, at) => {
    const change = changedFields(before[at]!, { text, completed })
    return Object.keys(change).length ? [{ id, ...change }] : []
  })
}

/** The changes that a save did not carry, because they came while it was on its way. */
export function changesSince(changes: GoalChanges, sent: GoalChanges): GoalChanges {
  const isLeft = ([field, value]: [string, unknown]) => sent[field as keyof GoalChanges] !== value
  return Object.fromEntries(Object.entries(changes).filter(isLeft))
}

/** An answer made on this device lacks what only the server knows. */
export const takeAnswer = (known: Goal, answer: Goal): Goal => ({
  ...known,
  completedDate: undefined,
  ...answer,
  progress: answer.progress ?? (answer.keyResults.length ? progressOf(answer.keyResults) : known.progress),
})
