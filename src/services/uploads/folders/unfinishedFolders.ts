import { onSessionEnd } from '@/core/session/sessionEnd'
import { lastingStore } from '@/core/storage/lastingStore'
import { getDataOwner } from '@/localdata/currentUser'

/** Folders that are going up: when the browser ends in the middle, the next start says what is missing. */
export interface UnfinishedFolder {
  folderId: string
  name: string
  /** Files. */
  done: number
  total: number
}

const PREFIX = 'velmorine:folder-upload:'

const keys = (): string[] => Object.keys(localStorage).filter((key) => key.startsWith(PREFIX))

function attempt(step: () => void): void {
  try {
    step()
  } catch {
    // Without the note the upload goes on all the same.
  }
}

const forget = (key: string): void => attempt(() => lastingStore.remove(key))

onSessionEnd('traces', () => attempt(() => keys().forEach(forget)))

/** Holds a lock while the folder goes up, so that no other tab takes it for an interrupted one. */
export async function whileNoted<T>(
  { folderId, name, total }: Omit<UnfinishedFolder, 'done'>,
  upload: (note: (done: number) => void) => Promise<T>,
): Promise<T> {
  const key = PREFIX + folderId
  const userId = getDataOwner()
  const note = (done: number) =>
    attempt(() => lastingStore.write(key, JSON.stringify({ folderId, name, done, total, userId })))
  const run = async () => {
    note(0)
    try {
      return await upload(note)
    } finally {
      forget(key)
    }
  }
  return globalThis.navigator?.locks ? (navigator.locks.request(key, run) as Promise<T>) : run()
}

/** Those that an earlier run of the app began and never ended. Each is given once. */
export async function takeInterruptedFolders(): Promise<UnfinishedFolder[]> {
  const found: UnfinishedFolder[] = []
  for (const key of keys()) {
    const take = async () => {
      const folder = JSON.parse(localStorage.getItem(key) ?? 'null') as (UnfinishedFolder & { userId: string }) | null
      forget(key)
      if (folder?.userId === getDataOwner()) found.push(folder)
    }
    if (navigator.locks) await navigator.locks.request(key, { ifAvailable: true }, async (lock) => lock && take())
    else await take()
  }
  return found
}
