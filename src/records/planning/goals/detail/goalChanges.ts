import { changedFields } from '@/services/changedFields'
import type { Goal, GoalInput, KeyResult } from '@/services/GoalsApi'
import { hasLocalId, mergeKeyResults, type KeyResultChanges } from '@/services/mergeKeyResults'
import { progressOf } from '../data/goalNumbers'

const NEW_ID = 'kr-'
/** The text of a new key result until the user changes it. */
export const NEW_TEXT = '新的关键成果'

/** The texts of the goal itself that can be edited. */
type GoalTextField = 'title' | 'description' | 'targetDate' | 'why' | 'how' | 'what'

/** Any text that can be edited, including those of the key results. */
export type GoalField = GoalTextField | `kr-${string}`

/** The changes made on the goal's page that are not saved yet. */
export type GoalChanges = Partial<Pick<Goal, GoalTextField>> & { keyResults?: KeyResultChanges }

/** A temporary id for a key result that was added on the goal's page and is not saved yet. */
export const newKeyResultId = (): string => `${NEW_ID}${Date.now()}`
export const isNewKeyResult = ({ id }: Pick<KeyResult, 'id'>): boolean => id.startsWith(NEW_ID)

/** The id of the key result to which a field belongs; undefined for a field of the goal itself. */
export const keyResultOf = (field: GoalField): string | undefined =>
  field.startsWith('kr-') ? field.slice(3) : undefined

export function textOf(goal: Goal, field: GoalField): string {
  const id = keyResultOf(field)
  if (id === undefined) return goal[field as GoalTextField] ?? ''
  return goal.keyResults.find((each) => each.id === id)?.text ?? ''
}

export const changeKeyResult = (keyResults: readonly KeyResult[], id: string, change: Partial<KeyResult>) =>
  keyResults.map((each) => (each.id === id ? { ...each, ...change } : each))

/** Applies unsaved changes to the saved goal, which may have been changed on another device meanwhile. */
export function withChanges(saved: Goal, { keyResults, ...texts }: GoalChanges): Goal {
  return { ...saved, ...texts, ...(keyResults && { keyResults: mergeKeyResults(keyResults, saved.keyResults) }) }
}

/** What is sent to save the changes. Other fields are left out, because another device may have changed them. */
export const contentOf = (goal: Goal, { keyResults, ...texts }: GoalChanges): Partial<GoalInput> => ({
  ...texts,
  ...(keyResults && {
    keyResults: goal.keyResults.map(({ id, text, completed }, order) => ({ id, text, completed, order })),
  }),
})

export type WrittenRow = Pick<KeyResult, 'id'> & Partial<KeyResult>

/**
 * The key results whose text or tick was changed, each with the changed fields. Undefined if the whole list has to be
 * saved, because some were added, removed or moved, or have no id from the server yet.
 */
export function writtenRows({ keyResults }: GoalChanges): WrittenRow[] | undefined {
  const { before, after } = keyResults ?? { before: [], after: [] }
  const isSame = (own: KeyResult, at: number) => own.id === before[at]?.id && !hasLocalId(own)
  if (after.length !== before.length || !after.every(isSame)) return undefined
  return after.flatMap(({ id, text, completed }, at) => {
    const change = changedFields(before[at]!, { text, completed })
    return Object.keys(change).length ? [{ id, ...change }] : []
  })
}

/** The changes that were made after a save was sent, and so are not saved yet. */
export function changesSince(changes: GoalChanges, sent: GoalChanges): GoalChanges {
  const isLeft = ([field, value]: [string, unknown]) => sent[field as keyof GoalChanges] !== value
  return Object.fromEntries(Object.entries(changes).filter(isLeft))
}

/**
 * Merges a response into the known goal. A response from the device's own database lacks fields that only the server
 * has.
 */
export const mergeResponse = (known: Goal, answer: Goal): Goal => ({
  ...known,
  completedDate: undefined,
  ...answer,
  progress: answer.progress ?? (answer.keyResults.length ? progressOf(answer.keyResults) : known.progress),
})
