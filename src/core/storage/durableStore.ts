/**
 * Browsers save localStorage to disk up to a minute late. If they are killed before that, the latest changes are lost.
 * So entries that must not be lost are also written to IndexedDB, which is saved at once, and the next start restores
 * them from there.
 */
const DATABASE = 'velmorine-lasting'
const TABLE = 'entries'
/**
 * The time of the last write, stored in localStorage. After the browser was killed, this time is older than that of
 * some entries in IndexedDB: these are the entries that localStorage has lost.
 */
const NEWEST_KEY = 'velmorine:lasting-newest'
const HOUR_MS = 3_600_000
/**
 * How long the start of the app waits for the database. It takes up to a second to open after the browser was killed.
 * If it never opens, the app has to start without it.
 */
const MAX_WAIT_MS = 2_000

interface LastingEntry {
  key: string
  /** Null if the entry was removed. */
  value: string | null
  writtenAt: number
}

/** Throws if the browser refuses access, as localStorage does. */
export const durableStore = {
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
  /** The keys of the restored entries. Wait for this promise before you read entries from localStorage. */
  inTime: Promise<string[]>
  /** The keys of entries that were restored too late, when the app was already running. */
  late: Promise<string[]>
}

declare global {
  var velmorineLostEntries: LostEntries | undefined
}

/**
 * Restores the lost entries. A script in `index.html` starts this before the app is loaded. The app gets the same result
 * from the global variable.
 */
export const lostEntries = (): LostEntries => (globalThis.velmorineLostEntries ??= recoverLostEntries())

export function recoverLostEntries(): LostEntries {
  const newest = readNewest()
  /**
   * If the database is too slow, the app starts without the lost entries. This is the content of localStorage at that
   * moment. Entries that have changed since then are newer than the lost ones, so they aren't restored.
   */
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
    // The browser has saved these entries by now, so their copies are no longer needed.
    const settled = entries.filter(({ writtenAt }) => writtenAt <= newest && writtenAt < Date.now() - HOUR_MS)
    for (const { key } of settled) void run('readwrite', (table) => table.delete(key)).catch(() => undefined)
    return lost.map(({ key }) => key)
  })
  const answer = recovered.catch(() => [])
  const wait = new Promise<string[]>((resolve) => {
    setTimeout(() => {
      atStart = Object.fromEntries(Object.entries(localStorage) as [string, string][])
      resolve([])
    }, MAX_WAIT_MS)
  })
  return { inTime: Promise.race([answer, wait]), late: answer.then((keys) => (atStart ? keys : [])) }
}

const readNewest = (): number => Number(localStorage.getItem(NEWEST_KEY)) || 0

function note(key: string, value: string | null): void {
  const writtenAt = Math.max(Date.now(), readNewest() + 1)
  localStorage.setItem(NEWEST_KEY, String(writtenAt))
  const entry: LastingEntry = { key, value, writtenAt }
  // If this fails, the entry is still in localStorage.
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
  // Commits at once. If the user leaves the page now and the browser keeps it in the back/forward cache, an open
  // transaction would block the table.
  transaction.commit?.()
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => reject(transaction.error ?? new Error('The transaction was aborted'))
  })
}
