import { readAuthSession } from '@/auth/sessionRecord'
import { appLogger } from '@/core/log/appLogger'
import { generateUuid } from '@/core/storage/generateUuid'
import { lastingStore } from '@/core/storage/lastingStore'
import { UnderWay } from '@/core/storage/UnderWay'
import { whenComposed } from '@/ui/form/whenComposed'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** What was written and not yet sent, kept for each place and each user. */
export interface ChatDraft {
  text: string
  updatedAt: number
  /** On its way: it comes back only if the sending fails. */
  sending?: true
  /** Names of what was to go along. Only the words can be kept. */
  files?: readonly string[]
}

const PREFIX = 'velmorine:chat-draft:'
const INDEX_KEY = 'velmorine:chat-draft-index'
const RESTORE_EVENT = 'velmorine:chat-draft-restore'
/** Comes before the scope of a text that was on its way when the app was closed. */
const UNSENT = 'unsent/'
/** Comes before the scope of a text that another chat is to send in this run. */
const HELD = 'held/'
/** Comes before the scope of a text that is on its way while other words are written in its place. */
const PASSED = 'passed/'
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

/** Leaves the place of the text to others. */
const passedScope = (place: string): string => `${PASSED}${generateUuid()}/${place}`

/** Where a text was written that other words have passed. */
const placeOf = (scope: string): string => scope.replace(/^passed\/[^/]+\//, '')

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
      lastingStore.write(keyOf(scope), JSON.stringify(draft))
      writeIndex([...new Set([...draftKeys(), keyOf(scope)])])
    },
    { scope },
  )
}

export function saveChatDraft(scope: string, text: string, files?: readonly string[]): void {
  letSentTextPass(scope, text)
  write(scope, text, false, files)
}
export function markChatDraftSending(scope: string, text: string, files?: readonly string[]): void {
  letSentTextPass(scope, text)
  write(scope, text, true, files)
}

/** Closed before it has arrived, the app finds it beside the words that stand in its place now. */
function letSentTextPass(scope: string, next: string): void {
  const sent = readChatDraft(scope)
  if (sent?.sending && sent.text !== next) write(passedScope(scope), sent.text, true, sent.files)
}

/** The scopes of this user's drafts that begin with it, without it. */
const scopesBehind = (prefix: string): string[] =>
  guarded('读取未确认的草稿失败', [], () => {
    const start = keyOf(prefix)
    return draftKeys()
      .filter((key) => key.startsWith(start))
      .map((key) => key.slice(start.length))
  })

/** Of one place, with those that were passed. */
const scopesOf = (place: string, prefix = ''): string[] =>
  scopesBehind(prefix)
    .filter((scope) => placeOf(scope) === place)
    .map((scope) => prefix + scope)

/** What went along is let go of before the text has arrived: closed meanwhile, the browser brings back the words alone. */
export function nameSentFiles(scope: string, text: string, files: readonly string[]): void {
  const kept = readChatDraft(scope)
  if (files.length && kept?.sending && kept.text === text) markChatDraftSending(scope, text, files)
}

/** The words are back, and what belonged to them is not. */
export function tellMissingFiles({ files = [] }: Pick<ChatDraft, 'files'>): void {
  if (files.length) earlyToast.info(`文字已找回，附件请重新添加：${files.join('、')}`)
}

/** The text has arrived, or is kept elsewhere. One that failed was given back before, and is no longer marked as sending. */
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
    // An empty composer asks for it again and again.
    if (localStorage.getItem(key) === null) return
    lastingStore.remove(key)
    writeIndex(draftKeys().filter((each) => each !== key))
  })
}

/** @public */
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
    keys.filter((key) => !kept.includes(key)).forEach((key) => lastingStore.remove(key))
    writeIndex(kept)
    return keys.length - kept.length
  })

/**
 * Call it before a composer opens. The texts that were on their way may or may not have arrived, and a
 * composer would overwrite them. The drafts behind `unseen` keys came back when composers were open already.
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
      // Without a link the one of the run before still waits there.
      const earlier = parseDraft(localStorage.getItem(aside + scope))
      const isOther = earlier && earlier.text !== draft.text
      lastingStore.write(aside + (isOther ? passedScope(scope) : scope), value!)
      lastingStore.remove(key)
    }
    writeIndex(draftKeys().filter((key) => localStorage.getItem(key) !== null))
  })

/** Another chat is to send the text. If the app is closed before, it comes back to where it was written. */
export const holdUnsentText = (scope: string, text: string): void => write(HELD + scope, text, true)

/** The other chat has sent it, or keeps it itself. */
export function clearUnsentText(scope: string): void {
  if (!scope) return
  clearChatDraft(HELD + scope)
  if (readChatDraft(scope)?.sending) clearChatDraft(scope)
}

/** The text is in a composer again. */
export function forgetUnsentText(place: string, text: string): void {
  for (const scope of scopesOf(place, UNSENT)) if (readChatDraft(scope)?.text === text) clearChatDraft(scope)
}

const textsUnderWay = new UnderWay('velmorine:chat-sending:')

/** Other tabs don't take the text for one that was left behind. */
export function holdWhileSending(scope: string, delivery: Promise<unknown>): void {
  textsUnderWay.begin(scope)
  const end = () => textsUnderWay.end(scope)
  delivery.then(end, end)
}

/** Gives each text back to the place where it was written, unless it has arrived. */
export async function returnUnsentTexts(hasArrived: (scope: string, draft: ChatDraft) => Promise<boolean>) {
  const scopes = await textsUnderWay.abandoned(scopesBehind(UNSENT), placeOf)
  const timeOf = (scope: string) => readChatDraft(UNSENT + scope)?.updatedAt ?? 0
  // Each comes above those that were written after it.
  for (const scope of scopes.sort((one, other) => timeOf(other) - timeOf(one))) {
    const draft = readChatDraft(UNSENT + scope)
    if (!draft) continue
    const isThere = await hasArrived(placeOf(scope), draft)
    // While files went up its words stayed in the field, and may have been written on there.
    const isWrittenOn = readChatDraft(placeOf(scope))?.text.trim().startsWith(draft.text.trim())
    // A composer that refuses it gets it at the next start.
    if (!isThere && !isWrittenOn && !(await returnOnlyCopy(placeOf(scope), draft.text))) continue
    clearChatDraft(UNSENT + scope)
    if (!isThere) tellMissingFiles(draft)
  }
}

/** At a sign-out. Drafts of other users wait for them. */
export const clearAllChatDrafts = (): void =>
  guarded('清除全部草稿失败', undefined, () => {
    const isOwn = (key: string) => key.startsWith(keyOf('')) || key.startsWith(`${PREFIX}anon:`)
    const keys = draftKeys()
    keys.filter(isOwn).forEach((key) => lastingStore.remove(key))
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
 * Both, the older one first. Whoever has written on in a text that failed has it in the field already, unless the field
 * was emptied for it: then words that begin alike are others.
 */
export function withEarlierWords(earlier: string, written: string, wasEmptied = false): string {
  const [before, now] = [earlier.trim(), written.trim()]
  if ((!wasEmptied && now.startsWith(before)) || `\n\n${now}\n\n`.includes(`\n\n${before}\n\n`)) return written
  return now ? `${earlier.trimEnd()}\n\n${written}` : earlier
}

/**
 * Gives a text back to where it was written; true when it stands there again or waits there. A field with newer words
 * refuses it, unless it stands nowhere else.
 */
export function requestChatDraftRestore(scope: string, text: string, isOnlyCopy = false): boolean {
  if (!scope || !text.trim()) return false
  const detail: RestoreRequest = { scope, text, isOnlyCopy, handled: false, restored: false }
  window.dispatchEvent(new CustomEvent(RESTORE_EVENT, { detail }))
  if (detail.handled) return detail.restored
  // The page may have been left with newer words in its field.
  const written = readChatDraft(scope)
  if (written?.sending) saveChatDraft(scope, text)
  else saveChatDraft(scope, withEarlierWords(text, written?.text ?? '', isOnlyCopy), written?.files)
  return true
}

/** A text that failed and that no list shows: it comes above what has been written since. */
export async function returnOnlyCopy(scope: string, text: string): Promise<boolean> {
  await whenComposed()
  return requestChatDraftRestore(scope, text, true)
}

/** The composer of a place takes texts back; it refuses with `false`. */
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
