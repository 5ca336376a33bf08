import { appLogger } from '@/core/log/appLogger'
import { generateUuid } from '@/core/storage/generateUuid'
import { lastingStore } from '@/core/storage/lastingStore'
import { UnderWay } from '@/core/storage/UnderWay'
import { getCurrentUserId } from '@/localdata/currentUser'

export interface LeftDraft<Draft> {
  draft: Draft
  drop: () => void
}

/**
 * What open pages have not saved yet. It is written to the device at once, so that a tab can be closed at any moment;
 * the next page, or the next start, saves what was left. Two tabs with the same record each have a draft of their own.
 */
export class PageDrafts<Draft extends object> {
  private readonly open = new UnderWay()

  constructor(private readonly prefix: string) {}

  private keyOf = (userId: string, page = ''): string => `${this.prefix}:${userId}:${page}`

  /** For one page, from its opening to its closing. What it keeps once it is closed belongs to the next reader. */
  openPage(userId = getCurrentUserId() ?? '') {
    const key = this.keyOf(userId, generateUuid())
    return {
      hold: (): void => this.open.begin(key),
      release: (): void => this.open.end(key),
      keep: (draft: Draft): void => write(key, draft),
      drop: (): void => remove(key),
    }
  }

  /** The drafts of pages that are open in no tab any more. */
  readLeft = async (): Promise<LeftDraft<Draft>[]> => readDrafts(await this.open.abandoned(this.keys(), (key) => key))

  /** Also those of pages that are open, or still have something under way. */
  readAll = (): LeftDraft<Draft>[] => readDrafts(this.keys())

  private keys = (userId = getCurrentUserId() ?? ''): string[] => readKeys(this.keyOf(userId))

  /** At a sign-out. */
  clear = (userId: string): void => this.keys(userId).forEach(remove)
}

function readKeys(prefix: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(prefix))
  } catch {
    return []
  }
}

const readDrafts = <Draft>(keys: readonly string[]): LeftDraft<Draft>[] =>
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

/** A full device refuses it: then writing goes on, and only the server keeps the words. */
function write(key: string, draft: object): void {
  try {
    lastingStore.write(key, JSON.stringify(draft))
  } catch (failure) {
    appLogger.warn('[Drafts] 草稿未能留底', { error: String(failure) })
  }
}

function remove(key: string): void {
  try {
    if (localStorage.getItem(key) !== null) lastingStore.remove(key)
  } catch {
    // Nothing was kept either.
  }
}
