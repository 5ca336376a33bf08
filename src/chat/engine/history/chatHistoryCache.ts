import { onSessionEnd } from '@/core/session/sessionEnd'
import type { ChatMessage } from '../types'
import { deleteChatSnapshot } from './chatSnapshots'
import { messageFileIds } from './privacyScrub'

const HISTORY_CACHE_MAX_SESSIONS = 10
const HISTORY_CACHE_TTL_MS = 300_000

export interface ChatHistoryPage {
  messages: ChatMessage[]
  cursor: string | null
  hasMore: boolean
}

interface CachedSession extends ChatHistoryPage {
  timestamp: number
}

const sessions = new Map<string, CachedSession>()
/** Running requests for first pages, so that two views share one request. */
const underWay = new Map<string, Promise<ChatHistoryPage | undefined>>()

const cacheKey = (userId: string, key: string): string => `${userId}\n${key}`

/**
 * In-memory cache of the open conversations, separate for each user. It shows a conversation at once in a second view.
 * Closing a conversation deletes its entry.
 */
export const chatHistoryCache = {
  read(userId: string, key: string): ChatHistoryPage | undefined {
    const found = sessions.get(cacheKey(userId, key))
    if (found && Date.now() - found.timestamp <= HISTORY_CACHE_TTL_MS) return found
    sessions.delete(cacheKey(userId, key))
    return undefined
  },

  write(userId: string, key: string, page: ChatHistoryPage): void {
    const id = cacheKey(userId, key)
    if (!sessions.has(id) && sessions.size >= HISTORY_CACHE_MAX_SESSIONS) sessions.delete(sessions.keys().next().value!)
    sessions.set(id, { ...page, timestamp: Date.now() })
  },

  /** Updates the entry of an open session. If the entry was dropped, it isn't created again. */
  update(userId: string, key: string, page: Partial<ChatHistoryPage>): void {
    const found = sessions.get(cacheKey(userId, key))
    if (found) this.write(userId, key, { ...found, ...page })
  },

  drop(userId: string, key: string): void {
    sessions.delete(cacheKey(userId, key))
    underWay.delete(cacheKey(userId, key))
  },

  /** Loads the first page. If another view is already loading it, both share the request. */
  load(
    userId: string,
    key: string,
    load: () => Promise<ChatHistoryPage | undefined>,
  ): Promise<ChatHistoryPage | undefined> {
    const id = cacheKey(userId, key)
    const running = underWay.get(id)
    if (running) return running
    const started = load().finally(() => {
      if (underWay.get(id) === started) underWay.delete(id)
    })
    underWay.set(id, started)
    return started
  },

  clear(): void {
    sessions.clear()
    underWay.clear()
  },
}

/** Deletes the cached messages of a session, in memory and on the device. */
export async function dropSessionCache(userId: string, key: string): Promise<void> {
  chatHistoryCache.drop(userId, key)
  await deleteChatSnapshot(key).catch(() => undefined)
}

export function dropCachedSessionsWithFiles(fileIds: ReadonlySet<string>): void {
  for (const [id, { messages }] of sessions)
    if (messages.some((message) => messageFileIds(message).some((fileId) => fileIds.has(fileId)))) sessions.delete(id)
}

onSessionEnd('traces', () => chatHistoryCache.clear())
