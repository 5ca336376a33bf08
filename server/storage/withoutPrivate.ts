import type { RecordTable, Stored } from './RecordStore.ts'

/** The results of `withoutPrivate`. They are cached, because a list calls that function once for each of its files. */
const views = new WeakMap<object, object>()

/**
 * A view of a table without the records in the private space. They can't be changed through the view either, for
 * example by the code that makes a cover for a video, if the video became private meanwhile.
 */
export function withoutPrivate<T extends { privacy?: boolean }>(table: RecordTable<T>): RecordTable<T> {
  const known = views.get(table)
  if (known) return known as RecordTable<T>
  const isOpen = (record: T | undefined) => !record?.privacy
  const open = (record: (T & Stored) | undefined) => (isOpen(record) ? record : undefined)
  const isHidden = ({ userId, id }: Stored) => !isOpen(table.find(userId, id))
  const view: Partial<RecordTable<T>> = {
    all: (userId) => table.all(userId).filter(isOpen),
    ofAllUsers: () => table.ofAllUsers().filter(isOpen),
    find: (userId, id) => open(table.find(userId, id)),
    findOfAnyUser: (id) => open(table.findOfAnyUser(id)),
    update: (record, changes) => (isHidden(record) ? record : table.update(record, changes)),
    remove: (record) => {
      if (!isHidden(record)) table.remove(record)
    },
  }
  const whole = Object.assign(Object.create(table) as RecordTable<T>, view)
  views.set(table, whole)
  return whole
}
