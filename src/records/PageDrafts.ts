import { appLogger } from '@/core/log/appLogger'
import { durableStore } from '@/core/storage/durableStore'
import { generateUuid } from '@/core/storage/generateUuid'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { getCurrentUserId } from '@/localdata/currentUser'

export interface AbandonedDraft<Draft> {
  draft: Draft
  drop: () => void
}

/**
 * Keeps unsaved changes as drafts on the device, so that they aren't lost if the tab is closed. Such changes are then
 * saved when the user opens the record again, or when the app next starts. If two tabs edit the same record, each has its
 * own draft.
 */
export class PageDrafts<Draft extends object> {
  private readonly open = new ItemLocks()

  constructor(private readonly prefix: string) {}

  private keyOf = (userId: string, page = ''): string => `${this.prefix}:${userId}:${page}`

  /**
   * Returns functions to store the draft of one page. The page calls `hold` when it opens, and `release` when it is
   * closed and has finished saving. Between these calls, `readAbandoned` leaves out its draft, so that no other tab
   * saves the same changes.
   */
  openPage(userId = getCurrentUserId() ?? '') {
    const key = this.keyOf(userId, generateUuid())
    return {
      hold: (): void => this.open.begin(key),
      release: (): void => this.open.end(key),
      keep: (draft: Draft): void => write(key, draft),
      drop: (): void => remove(key),
    }
  }

  /** The drafts of pages that are no longer open in any tab. */
  readAbandoned = async (): Promise<AbandonedDraft<Draft>[]> =>
    readDrafts(await this.open.abandoned(this.keys(), (key) => key))

  /** All drafts, including those of pages that are open or still saving. */
  readAll = (): AbandonedDraft<Draft>[] => readDrafts(this.keys())

  private keys = (userId = getCurrentUserId() ?? ''): string[] => readKeys(this.keyOf(userId))

  /** Removes a user's drafts, at sign-out. */
  clear = (userId: string): void => this.keys(userId).forEach(remove)
}

function readKeys(prefix: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(prefix))
  } catch {
    return []
  }
}

const readDrafts = <Draft>(keys: readonly string[]): AbandonedDraft<Draft>[] =>
  keys.flatMap((key) => {
    const draft = read<Draft>(key)
    return draft ? [{ draft, drop: () => remove(key) }] : []
  })

function read<Draft>(key: string): Draft | undefined {
  try {
    return (JSON.parse(localStorage.getItem(key) ?? 'null') as Draft | null) ?? undefined
  } catch {
    return undefined
  }
}

/**
 * If the device's storage is full, this only logs a warning, so that the user can still write. Text that the server
 * doesn't have yet is then lost if the page is closed.
 */
function write(key: string, draft: object): void {
  try {
    durableStore.write(key, JSON.stringify(draft))
  } catch (failure) {
    appLogger.warn('[Drafts] 草稿未能留底', { error: String(failure) })
  }
}

function remove(key: string): void {
  try {
    if (localStorage.getItem(key) !== null) durableStore.remove(key)
  } catch {
    // Storage is not available, so there is nothing to remove.
  }
}
