import { readAuthSession } from '@/auth/sessionRecord'
import { appLogger } from '@/core/log/appLogger'

/** What was written and not yet sent, kept for each place and each user. */
export interface ChatDraft {
  text: string
  updatedAt: number
  /** On its way: it comes back only if the sending fails. */
  sending?: true
}

const PREFIX = 'velmorine:chat-draft:'
const INDEX_KEY = 'velmorine:chat-draft-index'
const RESTORE_EVENT = 'velmorine:chat-draft-restore'
const MAX_AGE_MS = 604_800_000
const MAX_LENGTH = 100_000

const keyOf = (scope: string): string => `${PREFIX}${readAuthSession()?.user.id ?? 'anon'}:${scope}`

/** Private windows refuse the store: then nothing is kept, and writing goes on. */
function guarded<Value>(failure: string, otherwise: Value, step: () => Value, details?: object): Value {
  try {
    return step()
  } catch (error) {
    appLogger.warn(`[ChatDraft] ${failure}`, { ...details, error: String(error) })
    return otherwise
  }
}

function parseDraft(value: string | null): ChatDraft | null {
  try {
    const { text, updatedAt, sending } = JSON.parse(value ?? 'null') as ChatDraft
    if (typeof text !== 'string' || !text.trim()) return null
    return { text, updatedAt: Number.isFinite(updatedAt) ? updatedAt : 0, ...(sending === true && { sending }) }
  } catch {
    return null
  }
}

const isExpired = ({ updatedAt }: ChatDraft, now: number): boolean => now - updatedAt > MAX_AGE_MS

function draftKeys(): string[] {
  const index = JSON.parse(localStorage.getItem(INDEX_KEY) ?? '[]') as unknown
  const stored = Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at))
  const all = [...(Array.isArray(index) ? (index as unknown[]) : []), ...stored]
  return [...new Set(all)].filter((key): key is string => typeof key === 'string' && key.startsWith(PREFIX))
}

function writeIndex(keys: string[]): void {
  if (keys.length) localStorage.setItem(INDEX_KEY, JSON.stringify(keys))
  else localStorage.removeItem(INDEX_KEY)
}

export function readChatDraft(scope: string): ChatDraft | null {
  if (!scope) return null
  return guarded(
    '读取草稿失败',
    null,
    () => {
      const draft = parseDraft(localStorage.getItem(keyOf(scope)))
      if (!draft || !isExpired(draft, Date.now())) return draft
      clearChatDraft(scope)
      return null
    },
    { scope },
  )
}

function write(scope: string, text: string, isSending: boolean): void {
  if (!scope) return
  if (!text.trim() || text.length > MAX_LENGTH) {
    clearChatDraft(scope)
    return
  }
  guarded(
    '保存草稿失败',
    undefined,
    () => {
      const draft: ChatDraft = { text, updatedAt: Date.now(), ...(isSending && { sending: true }) }
      localStorage.setItem(keyOf(scope), JSON.stringify(draft))
      writeIndex([...new Set([...draftKeys(), keyOf(scope)])])
    },
    { scope },
  )
}

export const saveChatDraft = (scope: string, text: string): void => write(scope, text, false)
export const markChatDraftSending = (scope: string, text: string): void => write(scope, text, true)

export function clearChatDraft(scope: string): void {
  if (!scope) return
  guarded('清除草稿失败', undefined, () => {
    const key = keyOf(scope)
    localStorage.removeItem(key)
    writeIndex(draftKeys().filter((each) => each !== key))
  })
}

export function hasChatDraft(scope: string): boolean {
  const draft = readChatDraft(scope)
  return Boolean(draft && !draft.sending)
}

/** Removes what lies there too long, of any user; gives back how many. */
export const pruneExpiredChatDrafts = (now = Date.now()): number =>
  guarded('清理过期草稿失败', 0, () => {
    const keys = draftKeys()
    const kept = keys.filter((key) => {
      const draft = parseDraft(localStorage.getItem(key))
      return draft && !isExpired(draft, now)
    })
    keys.filter((key) => !kept.includes(key)).forEach((key) => localStorage.removeItem(key))
    writeIndex(kept)
    return keys.length - kept.length
  })

/** Nobody who signs in next finds what another has written. */
export const clearAllChatDrafts = (): void =>
  guarded('清除全部草稿失败', undefined, () => {
    draftKeys().forEach((key) => localStorage.removeItem(key))
    writeIndex([])
  })

interface RestoreRequest {
  scope: string
  text: string
  handled: boolean
  restored: boolean
}

/** Gives a text back to where it was written; true when it stands there again or waits there. */
export function requestChatDraftRestore(scope: string, text: string): boolean {
  if (!scope || !text.trim()) return false
  const detail: RestoreRequest = { scope, text, handled: false, restored: false }
  window.dispatchEvent(new CustomEvent(RESTORE_EVENT, { detail }))
  if (detail.handled) return detail.restored
  saveChatDraft(scope, text)
  return true
}

/** The composer of a place takes texts back; it refuses with `false`. */
export function onChatDraftRestore(scope: string, take: (text: string) => boolean | void): () => void {
  if (!scope) return () => undefined
  const listener = (event: Event) => {
    const request = (event as CustomEvent<RestoreRequest>).detail
    if (request.scope !== scope) return
    request.handled = true
    request.restored = take(request.text) !== false
  }
  window.addEventListener(RESTORE_EVENT, listener)
  return () => window.removeEventListener(RESTORE_EVENT, listener)
}
