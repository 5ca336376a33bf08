import type { Goal, KeyResult } from '@/services/GoalsApi'
import { withServerIds } from '@/services/mergeKeyResults'
import { keyResultOf, type GoalChanges, type GoalField } from './goalChanges'

/**
 * Maps the temporary ids of key results that were added on a goal's page to the ids that they got when they were saved.
 */
export class KeyResultIds {
  private readonly currentIds = new Map<string, string>()

  /**
   * Offline, a new key result first gets an id from the device's database, and later one from the server. Its temporary
   * id is then mapped to the server's id.
   */
  add(newIds: ReadonlyMap<string, string>): void {
    for (const [id, newId] of newIds) {
      for (const [first, known] of this.currentIds) if (known === id) this.currentIds.set(first, newId)
      this.currentIds.set(id, newId)
    }
  }

  /**
   * Reads the new ids from the response to a save, which lists the key results in the order in which they were sent. If
   * another device has removed a key result, the save creates it again with a new id.
   */
  addFromResponse({ keyResults }: Goal, answer: Goal): void {
    const isKnown = ({ id }: KeyResult) => answer.keyResults.some((each) => each.id === id)
    for (const [at, sent] of keyResults.entries())
      if (!isKnown(sent) && answer.keyResults[at]) this.add(new Map([[sent.id, answer.keyResults[at].id]]))
  }

  firstIdOf = (id: string): string => [...this.currentIds].find(([, current]) => current === id)?.[0] ?? id

  /**
   * Returns the field with the current id of its key result. An input that is already open may still use the temporary
   * id.
   */
  fieldOf(field: GoalField): GoalField {
    const id = this.currentIds.get(keyResultOf(field) ?? '')
    return id ? `kr-${id}` : field
  }

  /**
   * Replaces temporary ids in unsaved changes and in the open field. Otherwise the next save would create the key
   * result a second time, and undo a tick of another device.
   */
  applyTo({ keyResults, ...texts }: GoalChanges, field?: GoalField): { changes: GoalChanges; field?: GoalField } {
    const update = (all: readonly KeyResult[]) => withServerIds(all, this.currentIds)
    return {
      changes: {
        ...texts,
        ...(keyResults && { keyResults: { before: update(keyResults.before), after: update(keyResults.after) } }),
      },
      field: field && this.fieldOf(field),
    }
  }
}
