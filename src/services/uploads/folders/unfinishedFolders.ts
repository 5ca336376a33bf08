import { onSessionEnd } from '@/core/session/sessionEnd'
import { durableStore } from '@/core/storage/durableStore'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { getDataOwner } from '@/localdata/currentUser'

/** A folder whose upload was interrupted because the app was closed. The next start reports it to the user. */
export interface UnfinishedFolder {
  folderId: string
  name: string
  /** Number of uploaded files. */
  done: number
  total: number
}

const PREFIX = 'velmorine:folder-upload:'

const keys = (): string[] => Object.keys(localStorage).filter((key) => key.startsWith(PREFIX))

function attempt(step: () => void): void {
  try {
    step()
  } catch {
    // Storage may be full or blocked. The upload works without the stored progress.
  }
}

const forget = (key: string): void => attempt(() => durableStore.remove(key))

onSessionEnd('traces', () => attempt(() => keys().forEach(forget)))

const foldersUnderWay = new ItemLocks()

/** Stores the progress of a folder's upload while `upload` runs. */
export async function trackFolderUpload<T>(
  { folderId, name, total }: Omit<UnfinishedFolder, 'done'>,
  upload: (note: (done: number) => void) => Promise<T>,
): Promise<T> {
  const key = PREFIX + folderId
  const userId = getDataOwner()
  const note = (done: number) =>
    attempt(() => durableStore.write(key, JSON.stringify({ folderId, name, done, total, userId })))
  foldersUnderWay.begin(key)
  note(0)
  try {
    return await upload(note)
  } finally {
    forget(key)
    foldersUnderWay.end(key)
  }
}

/** The uploads that an earlier run of the app didn't finish. Each one is returned only once. */
export async function takeInterruptedFolders(): Promise<UnfinishedFolder[]> {
  const interrupted = await foldersUnderWay.abandoned(keys(), (key) => key)
  return interrupted.flatMap((key) => {
    const folder = JSON.parse(localStorage.getItem(key) ?? 'null') as (UnfinishedFolder & { userId: string }) | null
    forget(key)
    return folder?.userId === getDataOwner() ? [folder] : []
  })
}
