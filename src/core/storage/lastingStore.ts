/**
 * Browsers write localStorage to the disk up to a minute late, and forget the rest when they are killed. What must not
 * be lost goes into IndexedDB too, which is written at once, and the next start brings it back.
 */
const DATABASE = 'velmorine-lasting'
const TABLE = 'entries'
/** Rises with every write. Localstorage keeps its order, so a later entry in the database was lost here. */
const NEWEST_KEY = 'velmorine:lasting-newest'
const HOUR_MS = 3_600_000
/** A database that does not answer must not keep the app from starting. */
const LONGEST_WAIT_MS = 400

interface LastingEntry {
  key: string
  /** Null: it was removed. */
  value: string | null
  writtenAt: number
}

/** Like localStorage, it throws where the browser refuses. */
export const lastingStore = {
  write(key: string, value: string): void {
    localStorage.setItem(key, value)
    note(key, value)
  },
  remove(key: string): void {
    localStorage.removeItem(key)
    note(key, null)
  },
}

/** Call it before anything reads the store. Gives the keys whose last change the browser had forgotten. */
export async function recoverLostEntries(): Promise<string[]> {
  let isTooLate = false
  const wait = new Promise<never[]>((resolve) => {
    setTimeout(() => {
      isTooLate = true
      resolve([])
    }, LONGEST_WAIT_MS)
  })
  const recover = async () => {
    const entries = await run<LastingEntry[]>('readonly', (table) => table.getAll())
    if (isTooLate) return []
    const newest = readNewest()
    const lost = entries.filter(({ writtenAt }) => writtenAt > newest).sort((a, b) => a.writtenAt - b.writtenAt)
    for (const { key, value, writtenAt } of lost) {
      if (value === null) localStorage.removeItem(key)
      else localStorage.setItem(key, value)
      localStorage.setItem(NEWEST_KEY, String(writtenAt))
    }
    // By now the browser has written these itself.
    const settled = entries.filter(({ writtenAt }) => writtenAt <= newest && writtenAt < Date.now() - HOUR_MS)
    for (const { key } of settled) void run('readwrite', (table) => table.delete(key)).catch(() => undefined)
    return lost.map(({ key }) => key)
  }
  return Promise.race([recover().catch(() => []), wait])
}

const readNewest = (): number => Number(localStorage.getItem(NEWEST_KEY)) || 0

function note(key: string, value: string | null): void {
  const writtenAt = Math.max(Date.now(), readNewest() + 1)
  localStorage.setItem(NEWEST_KEY, String(writtenAt))
  const entry: LastingEntry = { key, value, writtenAt }
  // Without the copy the entry is as safe as any other in localStorage.
  run('readwrite', (table) => table.put(entry)).catch(() => undefined)
}

let database: Promise<IDBDatabase> | undefined

const open = (): Promise<IDBDatabase> =>
  (database ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(TABLE, { keyPath: 'key' })
    request.onsuccess = () => {
      request.result.onclose = () => (database = undefined)
      resolve(request.result)
    }
    request.onerror = () => reject(request.error ?? new Error('The database does not open'))
  }).catch((failure: unknown) => {
    database = undefined
    throw failure
  }))

async function run<Result>(
  mode: IDBTransactionMode,
  step: (table: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  const transaction = (await open()).transaction(TABLE, mode, { durability: 'strict' })
  const request = step(transaction.objectStore(TABLE))
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => reject(transaction.error ?? new Error('The transaction was aborted'))
  })
}
