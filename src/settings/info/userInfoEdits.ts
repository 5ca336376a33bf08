import { toast } from 'sonner'
import { create } from 'zustand'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { endsWithSession } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import { writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { peekQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { savingInTurn } from '@/localdata/savingInTurn'
import { GraphApi, type GraphUserInfo } from '@/services/GraphApi'

const SAVE_DELAY_MS = 600
const schema = 1

export const userInfoQuery = (userId: string | undefined): LocalFirstQuery<GraphUserInfo> => ({
  key: ['profile', 'info', { userId: userId ?? 'anonymous' }],
  schema,
  // The copy lacks what was saved while the app was being closed.
  policy: { ttlMs: 0 },
  fetcher: GraphApi.getUserInfo,
})

interface UserInfoEdits {
  /** The fields that the user has changed and the server has not taken yet. */
  changes?: GraphUserInfo
  /** The record that they were changed in. */
  known?: GraphUserInfo
}

/** Outlives the page, which may open again before all is saved. */
export const useUserInfoEdits = create<UserInfoEdits>()(() => ({}))
endsWithSession(useUserInfoEdits)

let timer: ReturnType<typeof setTimeout> | undefined
let onItsWay: GraphUserInfo | undefined
const { save } = savingInTurn(send)

/** Saved a moment after the last key. */
export function editUserInfo(known: GraphUserInfo, changes: GraphUserInfo): void {
  useUserInfoEdits.setState((now) => ({ known, changes: { ...now.changes, ...changes } }))
  clearTimeout(timer)
  timer = setTimeout(saveUserInfo, SAVE_DELAY_MS)
}

/** Sends what still waits, now. */
export function saveUserInfo(): void {
  clearTimeout(timer)
  const { changes, known } = useUserInfoEdits.getState()
  if (!changes || changes === onItsWay) return
  onItsWay = changes
  void save({ changes, known })
}

// The page may have been left since, and the app be closed next.
whenServerReturns(saveUserInfo)

/** Another device may have changed other fields meanwhile. There is no time to ask for them while the app is being left. */
async function askForOthers(): Promise<GraphUserInfo | undefined> {
  if (document.hidden) return undefined
  const listening = new AbortController()
  const left = new Promise<undefined>((resolve) =>
    document.addEventListener('visibilitychange', () => resolve(undefined), { signal: listening.signal }),
  )
  return Promise.race([GraphApi.getUserInfo(), left]).finally(() => listening.abort())
}

/** The server takes whole records: the other fields go as they were last heard of. */
async function send({ changes, known }: Required<Pick<UserInfoEdits, 'changes'>> & UserInfoEdits): Promise<void> {
  const userId = getDataOwner()
  const { key } = userInfoQuery(userId)
  try {
    const others = (await askForOthers()) ?? peekQueryCache<GraphUserInfo>(key, schema)?.payload ?? known
    if (getDataOwner() !== userId) return
    const info = { ...others, ...changes }
    await GraphApi.updateUserInfo(info)
    if (getDataOwner() !== userId) return
    await writeLocalFirstAndNotify(key, info, { schema })
    if (useUserInfoEdits.getState().changes === changes) useUserInfoEdits.setState({}, true)
  } catch (failure) {
    appLogger.error('[Profile] Failed to save user info', { error: failureText(failure) })
    if (getDataOwner() !== userId) return
    toast.error(outcomeText(failure, '保存失败，请重试'))
  }
  if (onItsWay === changes) onItsWay = undefined
}
