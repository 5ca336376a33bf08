import { getDataOwner } from './currentUser'

/**
 * Sends the saves of one preference one after the other: on a slow connection an older value could otherwise arrive
 * last. Of the values that wait, only the newest is sent, and none once another user has signed in.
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
    /** Resolves when no save is in progress: answers that are requested after that contain every value chosen here. */
    settled,
  }
}
