import { toast } from 'sonner'
import { create } from 'zustand'
import { clearChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { readJsonDraft } from '@/chat/engine/drafts/readJsonDraft'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { endsWithSession } from '@/core/session/sessionEnd'
import { createSaveQueue } from '@/localdata/createSaveQueue'
import { getDataOwner } from '@/localdata/currentUser'
import { writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { peekQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { changedFields } from '@/services/changedFields'
import { GraphApi, type GraphUserInfo } from '@/services/GraphApi'

const SAVE_DELAY_MS = 600
const schema = 1
const DRAFT = 'form:user-info'

export const userInfoQuery = (userId: string | undefined): LocalFirstQuery<GraphUserInfo> => ({
  key: ['profile', 'info', { userId: userId ?? 'anonymous' }],
  schema,
  fetcher: GraphApi.getUserInfo,
})

interface UserInfoEdits {
  /** The changed fields that the server hasn't saved yet. */
  changes?: GraphUserInfo
  /** The content of the same fields before. */
  before?: object
  /** The record before the changes. It is used for the unchanged fields if no newer record can be loaded. */
  known?: GraphUserInfo
}

/** The edits are kept when the page is closed, because it may be opened again before everything is saved. */
export const useUserInfoEdits = create<UserInfoEdits>()(() => ({}))
endsWithSession(useUserInfoEdits)

let timer: ReturnType<typeof setTimeout> | undefined
let beingSaved: GraphUserInfo | undefined
const { save } = createSaveQueue(send)

/** Stores the changes, and saves them shortly after the last key. */
export function editUserInfo(known: GraphUserInfo, changes: GraphUserInfo): void {
  const old = Object.fromEntries(
    Object.keys(changes).map((field) => [field, known[field as keyof GraphUserInfo] ?? null]),
  )
  useUserInfoEdits.setState((now) => ({
    known,
    changes: { ...now.changes, ...changes },
    before: { ...old, ...now.before },
  }))
  saveChatDraft(DRAFT, JSON.stringify(useUserInfoEdits.getState()))
  clearTimeout(timer)
  timer = setTimeout(saveUserInfo, SAVE_DELAY_MS)
}

/** Continues with changes that were not saved before the page was closed or the session expired. */
export async function restoreUserInfo(): Promise<void> {
  const { changes, before = {} } = readJsonDraft<UserInfoEdits>(DRAFT) ?? {}
  if (!changes || useUserInfoEdits.getState().changes) return
  const userId = getDataOwner()
  const now = await GraphApi.getUserInfo().catch(() => undefined)
  // Without the latest record, the changes wait for the next visit. They could overwrite newer ones of another device.
  if (!now || getDataOwner() !== userId) return
  // If the page was closed during a request, the server may have saved the changes although no response arrived.
  const unsaved = changedFields<GraphUserInfo>(now, changes)
  const fields = Object.keys(unsaved)
  if (!fields.length) {
    // If the user has started to type, the draft contains the new text.
    if (!useUserInfoEdits.getState().changes) clearChatDraft(DRAFT)
    return
  }
  const restore = () => editUserInfo(now, { ...unsaved, ...useUserInfoEdits.getState().changes })
  const changedElsewhere = changedFields(now, before)
  if (fields.some((field) => field in changedElsewhere))
    toast.warning('你上次没保存的内容，后来在别处改过', {
      duration: 15_000,
      action: { label: '用我写的', onClick: restore },
      onDismiss: () => clearChatDraft(DRAFT),
    })
  else {
    restore()
    toast.info('已放回你上次没保存的内容')
  }
}

/** Saves all pending changes now. */
export function saveUserInfo(): void {
  clearTimeout(timer)
  const { changes, known } = useUserInfoEdits.getState()
  if (!changes || changes === beingSaved) return
  beingSaved = changes
  void save({ changes, known })
}

// Failed saves are repeated in this file and not by the page, because the page may have been closed.
whenServerReturns(saveUserInfo)

/**
 * Loads the record again, because another device may have changed other fields. Resolves to undefined if the user is
 * leaving the app, because then there is no time to wait.
 */
async function loadLatestInfo(): Promise<GraphUserInfo | undefined> {
  if (document.hidden) return undefined
  const listening = new AbortController()
  const left = new Promise<undefined>((resolve) =>
    document.addEventListener('visibilitychange', () => resolve(undefined), { signal: listening.signal }),
  )
  return Promise.race([GraphApi.getUserInfo(), left]).finally(() => listening.abort())
}

/** A `PUT` request has to contain the whole record, so the unchanged fields are sent with their latest known values. */
async function send({ changes, known }: Required<Pick<UserInfoEdits, 'changes'>> & UserInfoEdits): Promise<void> {
  const userId = getDataOwner()
  const { key } = userInfoQuery(userId)
  try {
    const others = (await loadLatestInfo()) ?? peekQueryCache<GraphUserInfo>(key, schema)?.payload ?? known
    if (getDataOwner() !== userId) return
    const info = { ...others, ...changes }
    await GraphApi.updateUserInfo(info)
    if (getDataOwner() !== userId) return
    await writeLocalFirstAndNotify(key, info, { schema })
    if (useUserInfoEdits.getState().changes === changes) {
      useUserInfoEdits.setState({}, true)
      clearChatDraft(DRAFT)
    }
  } catch (failure) {
    appLogger.error('[Profile] Failed to save user info', { error: failureText(failure) })
    if (getDataOwner() !== userId) return
    toast.error(outcomeText(failure, '保存失败，请重试'))
  }
  if (beingSaved === changes) beingSaved = undefined
}
