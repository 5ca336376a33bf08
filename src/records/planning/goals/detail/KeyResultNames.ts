import type { Goal, KeyResult } from '@/services/GoalsApi'
import { withNames } from '@/services/mergeKeyResults'
import { keyResultOf, type GoalChanges, type GoalField } from './goalChanges'

/** What the server calls the key results that were added on a goal's page. Until it answers they have a name of their own. */
export class KeyResultNames {
  private readonly names = new Map<string, string>()

  /** One that is made here is named twice without a link: by the device, then by the server. */
  learn(names: ReadonlyMap<string, string>): void {
    for (const [id, name] of names) {
      for (const [first, known] of this.names) if (known === id) this.names.set(first, name)
      this.names.set(id, name)
    }
  }

  /** The answer lists them as they were sent. One that another device has removed comes back under a new name, too. */
  learnFrom({ keyResults }: Goal, answer: Goal): void {
    const isNamed = ({ id }: KeyResult) => answer.keyResults.some((each) => each.id === id)
    for (const [at, sent] of keyResults.entries())
      if (!isNamed(sent) && answer.keyResults[at]) this.learn(new Map([[sent.id, answer.keyResults[at].id]]))
  }

  firstOf = (id: string): string => [...this.names].find(([, name]) => name === id)?.[0] ?? id

  /** A press or a letter may still come under the first name. */
  fieldOf(field: GoalField): GoalField {
    const name = this.names.get(keyResultOf(field) ?? '')
    return name ? `kr-${name}` : field
  }

  /** What is written in one that the server knows by now is no second one, and a tick of another device stays. */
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
