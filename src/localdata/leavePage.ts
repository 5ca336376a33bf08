import Dexie, { type DBCore, type Middleware } from 'dexie'

/**
 * A page that is left within its tab may be kept for the way back, frozen as it is. WebKit freezes it with its
 * transactions open: every other page then waits for the database, for as long as the frozen one is kept. So what can be
 * had again is given up at that moment: readings, and copies of what the server has. Never a write of the user's.
 */
const renewable = new Set<IDBTransaction>()
/** What is given up has others begin, which would stay open just as well. */
let isLeft = false

function follow(transaction: IDBTransaction): void {
  if (isLeft) return transaction.abort()
  renewable.add(transaction)
  const end = () => void renewable.delete(transaction)
  for (const name of ['complete', 'abort'] as const) transaction.addEventListener(name, end)
}

/** Called within a transaction that writes nothing but copies. */
export function writesOnlyCopies(): void {
  const current = Dexie.currentTransaction as { idbtrans?: IDBTransaction; parent?: unknown } | null
  if (current?.idbtrans && !current.parent) follow(current.idbtrans)
}

export const followReadings: Middleware<DBCore> = {
  stack: 'dbcore',
  name: 'followReadings',
  create: (core) => ({
    ...core,
    transaction: (tables, mode, options) => {
      const transaction = core.transaction(tables, mode, options)
      if (mode === 'readonly') follow(transaction as IDBTransaction)
      return transaction
    },
  }),
}

if (typeof window !== 'undefined') {
  window.addEventListener('pagehide', ({ persisted }) => {
    isLeft = persisted
    if (isLeft) for (const transaction of renewable) transaction.abort()
  })
  window.addEventListener('pageshow', () => {
    isLeft = false
  })
}
