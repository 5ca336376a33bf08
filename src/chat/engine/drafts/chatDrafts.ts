import { readAuthSession } from '@/auth/sessionRecord'
import { appLogger } from '@/core/log/appLogger'
import { durableStore } from '@/core/storage/durableStore'
import { generateUuid } from '@/core/storage/generateUuid'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { whenCompositionEnds } from '@/ui/form/whenCompositionEnds'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** The unsent text of a composer. One draft is stored per user and scope (see `chatScopeKey`). */
export interface ChatDraft {
  text: string
  updatedAt: number
  /** The text is being sent. It is put back into the composer only if that fails. */
  sending?: true
  /** Names of the attachments. The files themselves can't be stored here. */
  files?: readonly string[]
}

const PREFIX = 'velmorine:chat-draft:'
const INDEX_KEY = 'velmorine:chat-draft-index'
const RESTORE_EVENT = 'velmorine:chat-draft-restore'
/** Scope prefix of texts that were being sent when the app was closed. */
const UNSENT = 'unsent/'
/** Scope prefix of texts that were written on another page and that a chat is about to send. */
const HELD = 'held/'
/** Scope prefix of texts that are still being sent while the same composer already has a newer draft. */
const PARKED = 'passed/'
const MAX_AGE_MS = 604_800_000
const MAX_LENGTH = 100_000

const keyOf = (scope: string): string => `${PREFIX}${readAuthSession()?.user.id ?? 'anon'}:${scope}`

/** Runs `step`, or returns `otherwise` if it throws. In some private windows, localStorage can't be used. */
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
    const { text, updatedAt, sending, files } = JSON.parse(value ?? 'null') as ChatDraft
    if (typeof text !== 'string' || !text.trim()) return null
    return {
      text,
      updatedAt: Number.isFinite(updatedAt) ? updatedAt : 0,
      ...(sending === true && { sending }),
      ...(Array.isArray(files) && { files }),
    }
  } catch {
    return null
  }
}

/** Returns a new scope for a text that is still being sent, so that its original scope is free for the next draft. */
const parkedScope = (place: string): string => `${PARKED}${generateUuid()}/${place}`

/** Returns the scope in which a text was originally written (see `parkedScope`). */
const originalScopeOf = (scope: string): string => scope.replace(/^passed\/[^/]+\//, '')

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

function write(scope: string, text: string, isSending: boolean, files: readonly string[] = []): void {
  if (!scope) return
  const isTooLong = text.length > MAX_LENGTH
  if (isTooLong)
    earlyToast.error('内容超过 10 万字，无法保留草稿，也可能发不出去，请分段发送', { id: 'chat-draft-too-long' })
  if (isTooLong || !text.trim()) {
    clearChatDraft(scope)
    return
  }
  guarded(
    '保存草稿失败',
    undefined,
    () => {
      const draft: ChatDraft = {
        text,
        updatedAt: Date.now(),
        ...(isSending && { sending: true }),
        ...(files.length && { files }),
      }
      durableStore.write(keyOf(scope), JSON.stringify(draft))
      writeIndex([...new Set([...draftKeys(), keyOf(scope)])])
    },
    { scope },
  )
}

export function saveChatDraft(scope: string, text: string, files?: readonly string[]): void {
  parkSendingText(scope, text)
  write(scope, text, false, files)
}
export function markChatDraftSending(scope: string, text: string, files?: readonly string[]): void {
  parkSendingText(scope, text)
  write(scope, text, true, files)
}

/** Moves a text that is still being sent to a scope of its own, because `next` will overwrite it. */
function parkSendingText(scope: string, next: string): void {
  const sent = readChatDraft(scope)
  if (sent?.sending && sent.text !== next) write(parkedScope(scope), sent.text, true, sent.files)
}

/** Returns the scopes of this user's drafts that start with `prefix`, without the prefix. */
const scopesWithPrefix = (prefix: string): string[] =>
  guarded('读取未确认的草稿失败', [], () => {
    const start = keyOf(prefix)
    return draftKeys()
      .filter((key) => key.startsWith(start))
      .map((key) => key.slice(start.length))
  })

/** Returns all scopes with texts that were written in `place`, including those that `parkSendingText` has moved. */
const scopesOf = (place: string, prefix = ''): string[] =>
  scopesWithPrefix(prefix)
    .filter((scope) => originalScopeOf(scope) === place)
    .map((scope) => prefix + scope)

/**
 * Stores the names of the attachments with a text that is being sent. If the app is closed now, only the text can be
 * restored, and the user is told which files are missing.
 */
export function storeAttachmentNames(scope: string, text: string, files: readonly string[]): void {
  const kept = readChatDraft(scope)
  if (files.length && kept?.sending && kept.text === text) markChatDraftSending(scope, text, files)
}

/** Tells the user which attachments could not be restored with the text. */
export function showMissingAttachments({ files = [] }: Pick<ChatDraft, 'files'>): void {
  if (files.length) earlyToast.info(`文字已找回，附件请重新添加：${files.join('、')}`)
}

/**
 * Deletes the drafts of a text that was sent or is stored elsewhere. A text that failed is no longer marked as sending,
 * so its draft stays.
 */
export function forgetSentText(place: string, text: string): void {
  for (const scope of scopesOf(place)) {
    const kept = readChatDraft(scope)
    if (kept?.sending && kept.text.trimEnd() === text.trimEnd()) clearChatDraft(scope)
  }
}

export function clearChatDraft(scope: string): void {
  if (!scope) return
  guarded('清除草稿失败', undefined, () => {
    const key = keyOf(scope)
    // An empty composer calls this very often, so nothing is written if there is no draft.
    if (localStorage.getItem(key) === null) return
    durableStore.remove(key)
    writeIndex(draftKeys().filter((each) => each !== key))
  })
}

export function hasChatDraft(scope: string): boolean {
  const draft = readChatDraft(scope)
  return Boolean(draft && !draft.sending)
}

/** Deletes the expired drafts of all users and returns their number. */
export const pruneExpiredChatDrafts = (now = Date.now()): number =>
  guarded('清理过期草稿失败', 0, () => {
    const keys = draftKeys()
    const kept = keys.filter((key) => {
      const draft = parseDraft(localStorage.getItem(key))
      return draft && !isExpired(draft, now)
    })
    keys.filter((key) => !kept.includes(key)).forEach((key) => durableStore.remove(key))
    writeIndex(kept)
    return keys.length - kept.length
  })

/**
 * Moves texts that were being sent when the app was closed to the `UNSENT` prefix, until `restoreUnsentTexts` has
 * checked whether the server received them. Must be called before a composer opens, because a composer would overwrite
 * them.
 *
 * After a browser crash, some drafts may be restored so late that a composer is already open and doesn't show them.
 * `unseen` has the keys of these drafts. They are moved too.
 */
export const setUnsentTextsAside = (unseen: readonly string[] = []): void =>
  guarded('搁置未确认的草稿失败', undefined, () => {
    for (const key of draftKeys()) {
      const value = localStorage.getItem(key)
      const userAt = key.indexOf(':', PREFIX.length) + 1
      const draft = parseDraft(value)
      if (!draft || !(draft.sending || unseen.includes(key)) || key.startsWith(UNSENT, userAt)) continue
      const scope = key.slice(key.startsWith(HELD, userAt) ? userAt + HELD.length : userAt)
      const aside = key.slice(0, userAt) + UNSENT
      // If the app was offline at the last start too, an earlier text may still wait here. The new one then gets a
      // scope of its own, so that both are kept.
      const earlier = parseDraft(localStorage.getItem(aside + scope))
      const isOther = earlier && earlier.text !== draft.text
      durableStore.write(aside + (isOther ? parkedScope(scope) : scope), value!)
      durableStore.remove(key)
    }
    writeIndex(draftKeys().filter((key) => localStorage.getItem(key) !== null))
  })

/**
 * Stores a text that another chat is about to send. If the app is closed before that, the text returns to the composer
 * in which it was written.
 */
export const holdUnsentText = (scope: string, text: string): void => write(HELD + scope, text, true)

/** Deletes the copy made by `holdUnsentText`: the other chat has sent the text or stores it itself. */
export function clearUnsentText(scope: string): void {
  if (!scope) return
  clearChatDraft(HELD + scope)
  if (readChatDraft(scope)?.sending) clearChatDraft(scope)
}

/** Deletes the unsent copies of a text that is back in a composer. */
export function forgetUnsentText(place: string, text: string): void {
  for (const scope of scopesOf(place, UNSENT)) if (readChatDraft(scope)?.text === text) clearChatDraft(scope)
}

const textsUnderWay = new ItemLocks('velmorine:chat-sending:')

/** Locks the scope until `delivery` settles. Otherwise another tab would restore the text while it is being sent. */
export function lockWhileSending(scope: string, delivery: Promise<unknown>): void {
  textsUnderWay.begin(scope)
  const end = () => textsUnderWay.end(scope)
  delivery.then(end, end)
}

/** Puts each unsent text back into the composer in which it was written, unless the server has received it. */
export async function restoreUnsentTexts(hasArrived: (scope: string, draft: ChatDraft) => Promise<boolean>) {
  const scopes = await textsUnderWay.abandoned(scopesWithPrefix(UNSENT), originalScopeOf)
  const timeOf = (scope: string) => readChatDraft(UNSENT + scope)?.updatedAt ?? 0
  // Newest first, because each text is put above the text that is already there.
  for (const scope of scopes.sort((one, other) => timeOf(other) - timeOf(one))) {
    const draft = readChatDraft(UNSENT + scope)
    if (!draft) continue
    const isThere = await hasArrived(originalScopeOf(scope), draft)
    // During an upload the text stays in the composer, so the current draft may already contain it.
    const isWrittenOn = readChatDraft(originalScopeOf(scope))?.text.trim().startsWith(draft.text.trim())
    // If the composer refuses the text, it stays stored until the next start.
    if (!isThere && !isWrittenOn && !(await restoreFailedText(originalScopeOf(scope), draft.text))) continue
    clearChatDraft(UNSENT + scope)
    if (!isThere) showMissingAttachments(draft)
  }
}

/** Deletes the drafts of this user at sign-out. Drafts of other users stay. */
export const clearAllChatDrafts = (): void =>
  guarded('清除全部草稿失败', undefined, () => {
    const isOwn = (key: string) => key.startsWith(keyOf('')) || key.startsWith(`${PREFIX}anon:`)
    const keys = draftKeys()
    keys.filter(isOwn).forEach((key) => durableStore.remove(key))
    writeIndex(keys.filter((key) => !isOwn(key)))
  })

interface RestoreRequest {
  scope: string
  text: string
  isOnlyCopy: boolean
  handled: boolean
  restored: boolean
}

/**
 * Joins both texts, `earlier` first. If `written` starts with `earlier`, the user has only added words to `earlier`, so
 * it isn't added again. But if the user has emptied the composer in between (`wasEmptied`), `written` is a new text,
 * even if it starts with the same words.
 */
export function prependEarlierText(earlier: string, written: string, wasEmptied = false): string {
  const [before, now] = [earlier.trim(), written.trim()]
  if ((!wasEmptied && now.startsWith(before)) || `\n\n${now}\n\n`.includes(`\n\n${before}\n\n`)) return written
  return now ? `${earlier.trimEnd()}\n\n${written}` : earlier
}

/**
 * Puts a text back into the composer of `scope`, or into its draft if no composer is open. Returns false if the
 * composer refuses because it has a newer text. With `isOnlyCopy` the text is shown nowhere else, so the composer takes
 * it anyway.
 */
export function requestChatDraftRestore(scope: string, text: string, isOnlyCopy = false): boolean {
  if (!scope || !text.trim()) return false
  const detail: RestoreRequest = { scope, text, isOnlyCopy, handled: false, restored: false }
  window.dispatchEvent(new CustomEvent(RESTORE_EVENT, { detail }))
  if (detail.handled) return detail.restored
  // No composer is open, so the text is stored as a draft. If there already is a newer draft, both texts are joined.
  const written = readChatDraft(scope)
  if (written?.sending) saveChatDraft(scope, text)
  else saveChatDraft(scope, prependEarlierText(text, written?.text ?? '', isOnlyCopy), written?.files)
  return true
}

/** Restores a failed text that no message list shows. It is put above any newer text in the composer. */
export async function restoreFailedText(scope: string, text: string): Promise<boolean> {
  await whenCompositionEnds()
  return requestChatDraftRestore(scope, text, true)
}

/**
 * Calls `take` with every text that `requestChatDraftRestore` puts into the composer of `scope`. `take` returns `false`
 * to refuse the text. Returns a function that stops these calls.
 */
export function onChatDraftRestore(
  scope: string,
  take: (text: string, isOnlyCopy: boolean) => boolean | void,
): () => void {
  if (!scope) return () => undefined
  const listener = (event: Event) => {
    const request = (event as CustomEvent<RestoreRequest>).detail
    if (request.scope !== scope) return
    request.handled = true
    request.restored = take(request.text, request.isOnlyCopy) !== false
  }
  window.addEventListener(RESTORE_EVENT, listener)
  return () => window.removeEventListener(RESTORE_EVENT, listener)
}
