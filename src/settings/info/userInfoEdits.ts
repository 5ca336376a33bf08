import { toast } from 'sonner'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { endsWithSession } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import { writeLocalFirstAndNotify, type LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { GraphApi, type GraphUserInfo } from '@/services/GraphApi'

const SAVE_DELAY_MS = 600
const schema = 1

export const userInfoQuery = (userId: string | undefined): LocalFirstQuery<GraphUserInfo> => ({
  key: ['profile', 'info', { userId: userId ?? 'anonymous' }],
  schema,
  policy: { ttlMs: 600_000 },
  fetcher: GraphApi.getUserInfo,
})

/** What the user has changed and the server has not taken yet. It outlives the page, which may open again first. */
export const useUserInfoEdits = create<{ edited?: GraphUserInfo }>()(() => ({}))
endsWithSession(useUserInfoEdits)

let timer: ReturnType<typeof setTimeout> | undefined
let onItsWay: GraphUserInfo | undefined
let lastSave: Promise<void> = Promise.resolve()

/** The whole record goes to the server at once, a moment after the last key. */
export function editUserInfo(edited: GraphUserInfo): void {
  useUserInfoEdits.setState({ edited })
  clearTimeout(timer)
  timer = setTimeout(saveUserInfo, SAVE_DELAY_MS)
}

/** Sends what still waits, now. */
export function saveUserInfo(): void {
  clearTimeout(timer)
  const { edited } = useUserInfoEdits.getState()
  if (!edited || edited === onItsWay) return
  onItsWay = edited
  // One after the other: an older record must not be the last to arrive.
  lastSave = lastSave.then(() => send(edited))
}

async function send(info: GraphUserInfo): Promise<void> {
  const userId = getDataOwner()
  const isCurrent = () => useUserInfoEdits.getState().edited === info
  try {
    await GraphApi.updateUserInfo(info)
    if (getDataOwner() !== userId) return
    await writeLocalFirstAndNotify(userInfoQuery(userId).key, info, { schema })
    if (isCurrent()) useUserInfoEdits.setState({ edited: undefined })
  } catch (failure) {
    appLogger.error('[Profile] Failed to save user info', { error: failureText(failure) })
    toast.error('保存失败，请重试')
  }
  if (onItsWay === info) onItsWay = undefined
}
