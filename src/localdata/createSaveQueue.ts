import { getDataOwner } from './currentUser'

/**
 * Sends the saves of one preference one after the other. Otherwise an older value could arrive last on a slow
 * connection. If several values wait for a running save, only the newest of them is sent. After another user has signed
 * in, none of them is sent.
 */
export function createSaveQueue<Value>(send: (value: Value) => Promise<unknown>) {
  let owner: string | undefined
  let newest: symbol | undefined
  let last: Promise<unknown> = Promise.resolve()
  /** Waits for the last save, unless it belongs to a previous user. */
  const settled = () => (owner === getDataOwner() ? last.catch(() => undefined) : Promise.resolve())
  return {
    /**
     * Rejects if this value was sent and the request failed. Resolves without a request if a newer value has replaced
     * this one.
     */
    save: async (value: Value): Promise<void> => {
      const before = settled()
      const user = getDataOwner()
      const own = Symbol()
      owner = user
      newest = own
      const saved = before.then(() => (own === newest && getDataOwner() === user ? send(value) : undefined))
      last = saved
      await saved
    },
    /**
     * Waits for the last save. Call this before you load the preference: the response could otherwise contain an older
     * value than the user's choice.
     */
    settled,
  }
}
