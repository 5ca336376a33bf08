import type { KeyResult } from './GoalsApi'

/** A goal's key results before and after the user's changes. */
export interface KeyResultChanges {
  before: readonly KeyResult[]
  after: readonly KeyResult[]
}

/**
 * Applies the user's changes to the server's current key results (`now`). A goal's key results are saved as a whole
 * list. Without this merge, saving them would undo the changes that another device has made meanwhile.
 */
export function mergeKeyResults({ before, after }: KeyResultChanges, now: readonly KeyResult[]): KeyResult[] {
  const find = (all: readonly KeyResult[], { id }: KeyResult) => all.find((each) => each.id === id)
  const merge = (own: KeyResult): KeyResult[] => {
    const seen = find(before, own)
    const current = find(now, own)
    const isWritten = own.text !== seen?.text
    // A key result that was created on this device may not be on the server yet. But if the server's list has a key
    // result that is unknown here, it is probably the same one, with a text that another device has changed.
    const isNotOnServerYet = hasLocalId(own) && now.every((each) => find(before, each))
    // If another device has removed the key result, it is only kept if the user has changed its text here.
    if (!current) return isWritten || isNotOnServerYet ? [own] : []
    // `seen` is missing if the user has just added the key result. Without `?? false`, the merge would then remove a
    // tick that another device has set since.
    const isTicked = own.completed !== (seen?.completed ?? false)
    if (!isWritten && !isTicked) return [current]
    return [{ ...current, ...(isWritten && { text: own.text }), ...(isTicked && { completed: own.completed }) }]
  }
  const isNew = (each: KeyResult) => !find(before, each)
  const unmoved = [...before.filter((each) => find(after, each)), ...after.filter(isNew)]
  if (after.some(({ id }, at) => id !== unmoved[at]!.id))
    return [...after.flatMap(merge), ...now.filter((each) => isNew(each) && !find(after, each))]
  return [
    ...now.flatMap((each) => {
      const own = find(after, each)
      if (own) return merge(own)
      return isNew(each) ? [each] : []
    }),
    ...after.filter((each) => !find(now, each)).flatMap(merge),
  ]
}

/** Whether a key result was created on this device and has no server id yet. */
export const hasLocalId = ({ id = '' }: Partial<KeyResult>): boolean => id.startsWith('kr_')

/**
 * The server ids of key results that were created on this device, by their local ids. The response with the ids may
 * have been lost, so the key results are found by their text.
 */
export function findServerIds(own: readonly KeyResult[], now: readonly KeyResult[]): Map<string, string> {
  const unknown = now.filter(({ id }) => !own.some((each) => each.id === id))
  const serverIds = new Map<string, string>()
  for (const each of own) {
    const at = unknown.findIndex(({ text }) => text === each.text)
    if (hasLocalId(each) && !serverIds.has(each.id) && at >= 0) serverIds.set(each.id, unknown.splice(at, 1)[0]!.id)
  }
  return serverIds
}

export const withServerIds = (all: readonly KeyResult[], serverIds: ReadonlyMap<string, string>): KeyResult[] =>
  all.map((each) => ({ ...each, id: serverIds.get(each.id) ?? each.id }))

/** Replaces local ids by server ids, which this device doesn't know yet if the server's response was lost. */
export function replaceLocalIds({ before, after }: KeyResultChanges, now: readonly KeyResult[]): KeyResultChanges {
  const serverIds = findServerIds([...before, ...after], now)
  return { before: withServerIds(before, serverIds), after: withServerIds(after, serverIds) }
}
