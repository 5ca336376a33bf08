import type { Goal, KeyResult } from '@/services/GoalsApi'
import { withNames } from '@/services/mergeKeyResults'
import { keyResultOf, type GoalChanges, type GoalField } from './goalChanges'

/** The server's ids of the key results that were added on a goal's page, by the temporary ids that they had before. */
export class KeyResultNames {
  private readonly names = new Map<string, string>()

  /**
   * Offline, a new key result first gets an id from the device's database, then one from the server. Its temporary id
   * then leads to the last one.
   */
  learn(names: ReadonlyMap<string, string>): void {
    for (const [id, name] of names) {
      for (const [first, known] of this.names) if (known === id) this.names.set(first, name)
      this.names.set(id, name)
    }
  }

  /**
   * Reads the new ids from the response to a save, which lists the key results in the order in which they were sent.
   * One that another device has removed is created again and also gets a new id.
   */
  learnFrom({ keyResults }: Goal, answer: Goal): void {
    const isNamed = ({ id }: KeyResult) => answer.keyResults.some((each) => each.id === id)
    for (const [at, sent] of keyResults.entries())
      if (!isNamed(sent) && answer.keyResults[at]) this.learn(new Map([[sent.id, answer.keyResults[at].id]]))
  }

  firstOf = (id: string): string => [...this.names].find(([, name]) => name === id)?.[0] ?? id

  /** Returns the field with the current id of its key result. An event may still use the temporary one. */
  fieldOf(field: GoalField): GoalField {
    const name = this.names.get(keyResultOf(field) ?? '')
    return name ? `kr-${name}` : field
  }

  /**
   * Replaces temporary ids in unsaved changes and in the open field. Otherwise the next save would create the key
   * result a second time, and undo a tick of another device.
   */
  applyTo({ keyResults, ...texts }: GoalChanges, field?: GoalField): { changes: GoalChanges; field?: GoalField } {
    const name = (all: readonly KeyResult[]) => withNames(all, this.names)
    return {
      changes: {
        ...texts,
        ...(keyResults && { keyResults: { before: name(keyResults.before), after: name(keyResults.after) } }),
      },
      field: field && this.fieldOf(field),
    }
  }
}
