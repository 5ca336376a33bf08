/**
 * Browsers write localStorage to the disk up to a minute late, and forget the rest when they are killed. What must not
 * be lost goes into IndexedDB too, which is written at once, and the next start brings it back.
 */
const DATABASE = 'velmorine-lasting'
const TABLE = 'entries'
/** Rises with every write. Localstorage keeps its order, so a later entry in the database was lost here. */
const NEWEST_KEY = 'velmorine:lasting-newest'
const HOUR_MS = 3_600_000
/** After a kill the database takes up to a second to open. One that never answers must not keep the app from starting. */
const LONGEST_WAIT_MS = 2_000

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

interface LostEntries {
  /** The keys whose last change the browser had forgotten. The app reads the store only after this. */
  inTime: Promise<string[]>
  /** Such keys, from a database that answered when the app was running already. */
  late: Promise<string[]>
}

declare global {
  var velmorineLostEntries: LostEntries | undefined
}

/** The search begins before the app's code has arrived, and is made once for each page. */
export const lostEntries = (): LostEntries => (globalThis.velmorineLostEntries ??= recoverLostEntries())

export function recoverLostEntries(): LostEntries {
  const newest = readNewest()
  /** The store as it was when the wait ended. What was written since is newer than any lost entry. */
  let atStart: Record<string, string> | undefined
  const isUntouched = (key: string) => !atStart || (atStart[key] ?? null) === localStorage.getItem(key)
  const recovered = run<LastingEntry[]>('readonly', (table) => table.getAll()).then((entries) => {
    const isLost = ({ key, writtenAt }: LastingEntry) => writtenAt > newest && isUntouched(key)
    const lost = entries.filter(isLost).sort((a, b) => a.writtenAt - b.writtenAt)
    for (const { key, value, writtenAt } of lost) {
      if (value === null) localStorage.removeItem(key)
      else localStorage.setItem(key, value)
      localStorage.setItem(NEWEST_KEY, String(Math.max(writtenAt, readNewest())))
    }
    // By now the browser has written these itself.
    const settled = entries.filter(({ writtenAt }) => writtenAt <= newest && writtenAt < Date.now() - HOUR_MS)
    for (const { key } of settled) void run('readwrite', (table) => table.delete(key)).catch(() => undefined)
    return lost.map(({ key }) => key)
  })
  const answer = recovered.catch(() => [])
  const wait = new Promise<string[]>((resolve) => {
    setTimeout(() => {
      atStart = Object.fromEntries(Object.entries(localStorage) as [string, string][])
      resolve([])
    }, LONGEST_WAIT_MS)
  })
  return { inTime: Promise.race([answer, wait]), late: answer.then((keys) => (atStart ? keys : [])) }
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
  // A page that is left at this moment, and kept for the way back, would go on holding the table.
  transaction.commit?.()
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => reject(transaction.error ?? new Error('The transaction was aborted'))
  })
}
