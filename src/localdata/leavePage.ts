import Dexie, { type DBCore, type Middleware } from 'dexie'

/**
 * A page that is left within its tab may be kept for the way back, frozen as it is. WebKit freezes it with its
 * transactions open: every other page then waits for the database, for as long as the frozen one is kept. So what can be
 * had again is given up at that moment: readings, copies of what the server has, and marks that the next pass of the sync
 * sets anew. Never a write of the user's.
 */
const renewable = new Set<IDBTransaction>()
/** What is given up has others begin, which would stay open just as well. */
let isLeft = false

/** Nobody but the sync writes into one of these alone: what the user writes stands in a table of records too. */
const RENEWABLE_TABLES = ['syncQueue', 'syncMetadata', 'chatSnapshots', 'groupSnapshots']

function giveUp(transaction: IDBTransaction): void {
  try {
    transaction.abort()
  } catch {
    // It is just ending. The others have to be given up all the same.
  }
}

function follow(transaction: IDBTransaction): void {
  if (isLeft) return giveUp(transaction)
  renewable.add(transaction)
  const end = () => void renewable.delete(transaction)
  for (const name of ['complete', 'abort'] as const) transaction.addEventListener(name, end)
}

/** Called within a transaction that writes nothing but copies, or what is written again by itself. */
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
