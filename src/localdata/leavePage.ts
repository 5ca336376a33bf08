import Dexie, { type DBCore, type Middleware } from 'dexie'

/**
 * When the user navigates away, the browser may keep the page frozen in its back/forward cache. WebKit freezes it with
 * its database transactions open, and every other page then waits for the database as long as the frozen one is kept.
 * So `pagehide` aborts all transactions whose work can be repeated: reads, writes of copies of server data, and marks
 * that the next sync sets again. The user's own writes are never aborted.
 */
const renewable = new Set<IDBTransaction>()
/** The page has been left. Code whose transaction was aborted may start the next one, which must be aborted too. */
let isLeft = false

/**
 * A transaction that writes only to these tables can be repeated: the user's own changes always write to a table of
 * records too.
 */
const RENEWABLE_TABLES = ['syncQueue', 'syncMetadata', 'chatSnapshots', 'groupSnapshots']

function giveUp(transaction: IDBTransaction): void {
  try {
    transaction.abort()
  } catch {
    // The transaction is already finishing. The others must still be aborted.
  }
}

function follow(transaction: IDBTransaction): void {
  if (isLeft) return giveUp(transaction)
  renewable.add(transaction)
  const end = () => void renewable.delete(transaction)
  for (const name of ['complete', 'abort'] as const) transaction.addEventListener(name, end)
}

/**
 * Marks the current transaction as repeatable. Call it in a transaction that writes only copies of server data, or data
 * that will be written again anyway.
 */
export function writesOnlyCopies(): void {
  const current = Dexie.currentTransaction as { idbtrans?: IDBTransaction; parent?: unknown } | null
  if (current?.idbtrans && !current.parent) follow(current.idbtrans)
}

export const followRenewable: Middleware<DBCore> = {
  stack: 'dbcore',
  name: 'followRenewable',
  create: (core) => ({
    ...core,
    transaction: (tables, mode, options) => {
      const transaction = core.transaction(tables, mode, options)
      if (mode === 'readonly' || tables.every((table) => RENEWABLE_TABLES.includes(table)))
        follow(transaction as IDBTransaction)
      return transaction
    },
  }),
}

if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', ({ persisted }) => {
    isLeft = persisted
    if (isLeft) renewable.forEach(giveUp)
  })
  window.addEventListener('pageshow', () => {
    isLeft = false
  })
}
