/** A record that every user has exactly one of, such as their settings. It begins as `initial`. */
import type { World } from '../World.ts'

export function ownRecord<T extends object>(world: World, name: string, initial: T) {
  const table = world.records.table<T>(name)
  const read = (userId: string): T => {
    const record = table.all(userId)[0]
    if (!record) return initial
    const { id: _id, userId: _userId, createdAt: _createdAt, updatedAt: _updatedAt, ...fields } = record
    return { ...initial, ...(fields as unknown as T) }
  }
  return {
    read,
    change(userId: string, changes: Partial<T>): T {
      const record = table.all(userId)[0]
      if (record) table.update(record, changes)
      else table.insert(userId, { ...initial, ...changes })
      return read(userId)
    },
  }
}
