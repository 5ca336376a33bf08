/** A record that every user has exactly one of, such as their settings. It begins as `initial`. */
import { withoutServerFields } from '../resources/collection.ts'
import type { World } from '../World.ts'

export function oneRecordPerUser<T extends object>(world: World, name: string, initial: T) {
  const table = world.records.table<T>(name)
  const read = (userId: string): T => {
    const record = table.all(userId)[0]
    return record ? { ...initial, ...withoutServerFields<T>(record) } : initial
  }
  return {
    read,
    /** `undefined` as long as the record has its initial value. */
    changedAt: (userId: string): string | undefined => table.all(userId)[0]?.updatedAt,
    change(userId: string, changes: Partial<T>): T {
      const record = table.all(userId)[0]
      if (record) table.update(record, withoutServerFields(changes))
      else table.insert(userId, { ...initial, ...withoutServerFields(changes) })
      return read(userId)
    },
  }
}
