import type { KeyResult } from './GoalsApi'

/** The key results that the user saw, and what has become of them under the user's hands. */
export interface KeyResultChanges {
  before: readonly KeyResult[]
  after: readonly KeyResult[]
}

/**
 * A goal's key results are saved as one list. Only what was changed here wins: another device may have ticked, written,
 * added, moved or removed others since.
 */
export function mergeKeyResults({ before, after }: KeyResultChanges, now: readonly KeyResult[]): KeyResult[] {
  const find = (all: readonly KeyResult[], { id }: KeyResult) => all.find((each) => each.id === id)
  const merge = (own: KeyResult): KeyResult[] => {
    const seen = find(before, own)
    const current = find(now, own)
    const isWritten = own.text !== seen?.text
    // Removed elsewhere: new words bring it back, a tick does not. One that was made here may only be missing in an older
    // answer; but where that has an unknown one, it is this one, renamed elsewhere.
    const isLate = isMadeHere(own) && now.every((each) => find(before, each))
    if (!current) return isWritten || isLate ? [own] : []
    // One that was made here may have arrived, and been ticked elsewhere since.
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

/** One that was made on this device, and has no name at the server yet. */
export const isMadeHere = ({ id = '' }: Partial<KeyResult>): boolean => id.startsWith('kr_')

/** What the server calls those that were made here: when it has them without our hearing of it, their words tell. */
export function findNames(own: readonly KeyResult[], now: readonly KeyResult[]): Map<string, string> {
  const unknown = now.filter(({ id }) => !own.some((each) => each.id === id))
  const names = new Map<string, string>()
  for (const each of own) {
    const at = unknown.findIndex(({ text }) => text === each.text)
    if (isMadeHere(each) && !names.has(each.id) && at >= 0) names.set(each.id, unknown.splice(at, 1)[0]!.id)
  }
  return names
}

export const withNames = (all: readonly KeyResult[], names: ReadonlyMap<string, string>): KeyResult[] =>
  all.map((each) => ({ ...each, id: names.get(each.id) ?? each.id }))

/** Some may have arrived without our hearing of it. */
export function nameNewOnes({ before, after }: KeyResultChanges, now: readonly KeyResult[]): KeyResultChanges {
  const names = findNames([...before, ...after], now)
  return { before: withNames(before, names), after: withNames(after, names) }
}
