/**
 * Messages that are being sent to groups. Sending continues when the user leaves the room, and ends when they sign out.
 */
interface GroupSending {
  /** Number of files and texts that haven't arrived yet. */
  left: number
  done: Promise<unknown>
}

const underWay = new Set<GroupSending>()

/** `send` must call `onArrived` for each part that has arrived. */
export async function trackGroupSending(
  parts: number,
  send: (onArrived: () => void) => Promise<unknown>,
): Promise<void> {
  const sending: GroupSending = { left: parts, done: Promise.resolve() }
  underWay.add(sending)
  try {
    await (sending.done = send(() => (sending.left -= 1)))
  } finally {
    underWay.delete(sending)
  }
}

export const countGroupSendings = (): number => [...underWay].reduce((sum, { left }) => sum + left, 0)

export const waitForGroupSendings = (): Promise<unknown> => Promise.allSettled([...underWay].map(({ done }) => done))
