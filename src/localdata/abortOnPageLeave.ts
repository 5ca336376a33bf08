import Dexie, { type DBCore, type Middleware } from 'dexie'

/**
 * The running transactions that are aborted when the user leaves the page. Otherwise WebKit could freeze the page in
 * its back/forward cache while they are open, and all other pages of the app would have to wait for the database. Only
 * work that can be repeated later is aborted, never the user's own changes.
 */
const abortable = new Set<IDBTransaction>()
/** Whether the user has left the page. Transactions that start after that are aborted too. */
let isPageLeft = false

/**
 * A transaction that writes only to these tables may be aborted. The user's own changes are safe, because their
 * transactions also write to another table, such as `todos`.
 */
const ABORTABLE_TABLES = ['syncQueue', 'syncMetadata', 'chatSnapshots', 'groupSnapshots']

function abort(transaction: IDBTransaction): void {
  try {
    transaction.abort()
  } catch {
    // The transaction is already finishing, so it can't be aborted. Continue with the others.
  }
}

function track(transaction: IDBTransaction): void {
  if (isPageLeft) return abort(transaction)
  abortable.add(transaction)
  const end = () => void abortable.delete(transaction)
  for (const name of ['complete', 'abort'] as const) transaction.addEventListener(name, end)
}

/**
 * Allows aborting the current transaction when the user leaves the page. Call it in a transaction that writes only
 * copies of server data, or data that will be written again anyway.
 */
export function allowAbortOnPageLeave(): void {
  const current = Dexie.currentTransaction as { idbtrans?: IDBTransaction; parent?: unknown } | null
  if (current?.idbtrans && !current.parent) track(current.idbtrans)
}

/** Dexie middleware that collects the transactions that are aborted when the user leaves the page. */
export const abortOnPageLeave: Middleware<DBCore> = {
  stack: 'dbcore',
  name: 'abortOnPageLeave',
  create: (core) => ({
    ...core,
    transaction: (tables, mode, options) => {
      const transaction = core.transaction(tables, mode, options)
      if (mode === 'readonly' || tables.every((table) => ABORTABLE_TABLES.includes(table)))
        track(transaction as IDBTransaction)
      return transaction
    },
  }),
}

if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', ({ persisted }) => {
    isPageLeft = persisted
    if (isPageLeft) abortable.forEach(abort)
  })
  window.addEventListener('pageshow', () => {
    isPageLeft = false
  })
}
