import type { RecordTable, Stored } from './RecordStore.ts'

/** Lists look their files up one by one: a view for each look would cost more than the look. */
const views = new WeakMap<object, object>()

/**
 * A table as if what lies in the private space were not there. Work that had begun before a record went
 * there, such as a cover that is still being made, doesn't change it either.
 */
export function withoutPrivate<T extends { privacy?: boolean }>(table: RecordTable<T>): RecordTable<T> {
  const known = views.get(table)
  if (known) return known as RecordTable<T>
  const isOpen = (record: T | undefined) => !record?.privacy
  const open = (record: (T & Stored) | undefined) => (isOpen(record) ? record : undefined)
  const isHidden = ({ userId, id }: Stored) => !isOpen(table.find(userId, id))
  const view: Partial<RecordTable<T>> = {
    all: (userId) => table.all(userId).filter(isOpen),
    everyone: () => table.everyone().filter(isOpen),
    find: (userId, id) => open(table.find(userId, id)),
    findAnyones: (id) => open(table.findAnyones(id)),
    update: (record, changes) => (isHidden(record) ? record : table.update(record, changes)),
    remove: (record) => {
      if (!isHidden(record)) table.remove(record)
    },
  }
  const whole = Object.assign(Object.create(table) as RecordTable<T>, view)
  views.set(table, whole)
  return whole
}
