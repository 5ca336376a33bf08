/** What is on its way into groups. It goes on when its room is left, and ends with the session. */
interface GroupSending {
  /** Files and words that have not arrived yet. */
  left: number
  done: Promise<unknown>
}

const underWay = new Set<GroupSending>()

/** `send` reports each part as it arrives. */
export async function countWhileSending(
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

export const groupSendingsEnd = (): Promise<unknown> => Promise.allSettled([...underWay].map(({ done }) => done))
