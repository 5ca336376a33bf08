import Dexie, { type DBCore, type Middleware } from 'dexie'

/**
 * When the user navigates away, the browser may keep the page frozen in its back/forward cache. WebKit freezes it with
 * its database transactions open, and every other page then waits for the database as long as the frozen one is kept.
 * So `pagehide` aborts all renewable transactions, which are those whose work can be repeated: reads, writes of copies of
 * server data, and marks that the next sync sets again. The user's own writes are never aborted.
 */
const renewable = new Set<IDBTransaction>()
/** The page has been left. Code whose transaction was aborted may start the next one, which must be aborted too. */
let isPageLeft = false

/**
 * A transaction that writes only to these tables is renewable. The user's own changes are never among them, because
 * their transactions also write to a table of records, such as `todos`.
 */
const RENEWABLE_TABLES = ['syncQueue', 'syncMetadata', 'chatSnapshots', 'groupSnapshots']

function abort(transaction: IDBTransaction): void {
  try {
    transaction.abort()
  } catch {
    // The transaction is already finishing, so it can't be aborted. Continue with the others.
  }
}

function track(transaction: IDBTransaction): void {
  if (isPageLeft) return abort(transaction)
  renewable.add(transaction)
  const end = () => void renewable.delete(transaction)
  for (const name of ['complete', 'abort'] as const) transaction.addEventListener(name, end)
}

/**
 * Marks the current transaction as renewable. Call it in a transaction that writes only copies of server data, or data
 * that will be written again anyway.
 */
export function allowAbortOnPageLeave(): void {
  const current = Dexie.currentTransaction as { idbtrans?: IDBTransaction; parent?: unknown } | null
  if (current?.idbtrans && !current.parent) track(current.idbtrans)
}

/** Dexie middleware that aborts the renewable transactions of a database when the page is left. */
export const abortOnPageLeave: Middleware<DBCore> = {
  stack: 'dbcore',
  name: 'abortOnPageLeave',
  create: (core) => ({
    ...core,
    transaction: (tables, mode, options) => {
      const transaction = core.transaction(tables, mode, options)
      if (mode === 'readonly' || tables.every((table) => RENEWABLE_TABLES.includes(table)))
        track(transaction as IDBTransaction)
      return transaction
    },
  }),
}

if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', ({ persisted }) => {
    isPageLeft = persisted
    if (isPageLeft) renewable.forEach(abort)
  })
  window.addEventListener('pageshow', () => {
    isPageLeft = false
  })
}
