import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { unlessPageIsLeft } from '@/core/activity/unlessPageIsLeft'
import { isNetworkClassError } from '@/core/http/classifyError'
import { endsWithSession } from '@/core/session/sessionEnd'
import { userStorage } from '@/core/session/userStore'
import { generateUuid } from '@/core/storage/generateUuid'

type Unanswered = Record<string, { clientId: string; at: number }>

/** What the server may have heard without our knowing: also when the app was closed before the answer came. */
const useUnanswered = create(
  persist((): Unanswered => ({}), { name: 'velmorine-unanswered', version: 0, storage: userStorage }),
)
endsWithSession(useUnanswered)
/** What may still be answered: the same words beside it are another message. */
const underWay = new Set<string>()

/** Whether what is sent now can be what had no answer then. Later the same words are said anew. */
export const mayBeSame = (at: number): boolean => Date.now() - at < 600_000

function note(key: string, attempt?: Unanswered[string]): void {
  const { [key]: _, ...others } = useUnanswered.getState()
  const recent = Object.entries(others).filter(([, { at }]) => mayBeSame(at))
  useUnanswered.setState({ ...Object.fromEntries(recent), ...(attempt && { [key]: attempt }) }, true)
}

/** Names attachments, however often they are sent. */
export const attachmentsKey = (attachments: readonly { id: string }[]): string => attachments.map(({ id }) => id).join()

/**
 * Has the server make a message. When no answer comes it is asked once more, and again when what has the same `key` is
 * sent later: the `clientId` stays, so that no message stands there twice.
 */
export async function storeOnce<Stored>(make: (clientId: string) => Promise<Stored>, key: string): Promise<Stored> {
  const before = useUnanswered.getState()[key]
  const isAgain = before && mayBeSame(before.at) && !underWay.has(before.clientId)
  const clientId = isAgain ? before.clientId : generateUuid()
  underWay.add(clientId)
  note(key, { clientId, at: Date.now() })
  try {
    const stored = await unlessPageIsLeft(() => make(clientId)).catch((failure: unknown) => {
      if (isNetworkClassError(failure)) return make(clientId)
      throw failure
    })
    if (useUnanswered.getState()[key]?.clientId === clientId) note(key)
    return stored
  } finally {
    underWay.delete(clientId)
  }
}
