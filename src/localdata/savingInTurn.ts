import { getDataOwner } from './currentUser'

/**
 * Saves of one preference go one after the other: over a slow link an older value could else be the last to arrive.
 * Of those that wait only the newest is sent, and none for the next user.
 */
export function savingInTurn<Value>(send: (value: Value) => Promise<unknown>) {
  let owner: string | undefined
  let newest: symbol | undefined
  let last: Promise<unknown> = Promise.resolve()
  /** The next user has nothing to wait for. */
  const settled = () => (owner === getDataOwner() ? last.catch(() => undefined) : Promise.resolve())
  return {
    /** Fails when this value was sent and not taken. One that a newer value has replaced needs no saving. */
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
    /** Nothing is on its way any more: what the server answers from now on holds all that was chosen here. */
    settled,
  }
}
