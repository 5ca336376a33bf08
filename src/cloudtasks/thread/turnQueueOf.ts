import { readAuthSession } from '@/auth/sessionRecord'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import type { QueuedTurn } from '../sending/sendToTask'
import { textTurn } from '../sending/textTurn'
import { pendingMessageStorage } from './pendingMessages'
import { TurnQueue, type QueueStorage } from './TurnQueue'

type Queue = TurnQueue<QueuedTurn>

/**
 * Queues by user and conversation. They are kept here and not in a page, because their recordings would be lost when
 * the user leaves the page.
 */
const queues = new Map<string, Queue>()
onSessionEnd('drafts', () => queues.clear())

const keyOf = (draftKey: string): string => `${getDataOwner()} ${draftKey}`

/**
 * The queue of one conversation. It exists until the user signs out. The next turn is sent after a round is "done" or
 * "failed".
 */
export function turnQueueOf(draftKey: string): Queue {
  const key = keyOf(draftKey)
  const known = queues.get(key)
  if (known) return known
  const queue = new TurnQueue(storageOf(key), ['done', 'failed'])
  queues.set(key, queue)
  window.addEventListener('beforeunload', askBeforeLoss)
  return queue
}

/** Turns that are only text are queued on the device, for all windows. All others are only queued in this window. */
function storageOf(conversation: string): QueueStorage<QueuedTurn> {
  const device = pendingMessageStorage(conversation)
  let known: readonly QueuedTurn[] = []
  return {
    key: device.key,
    read() {
      const storedTexts = device.read()
      const isLeft = (turn: QueuedTurn) => !turn.storedText || storedTexts.some(({ id }) => id === turn.id)
      const isNew = ({ id }: { id: string }) => !known.some((turn) => turn.id === id)
      return [...known.filter(isLeft), ...storedTexts.filter(isNew).map(textTurn)]
    },
    write(turns) {
      for (const turn of known) if (!turns.includes(turn)) turn.release()
      known = turns
      device.write(turns.flatMap(({ storedText }) => storedText ?? []))
    },
  }
}

const waiting = (): QueuedTurn[] => {
  const own = keyOf('')
  const queuesOfUser = readAuthSession() ? [...queues].filter(([key]) => key.startsWith(own)) : []
  return queuesOfUser.flatMap(([, { store }]) => store.getState().items)
}

/** The number of queued turns that aren't stored on the device. */
export const countTurnsInMemory = (): number => waiting().filter(({ onDevice }) => !onDevice).length

/**
 * Asks before the window closes if that would lose something: recordings, folders and very large files aren't stored.
 */
function askBeforeLoss(event: BeforeUnloadEvent): void {
  if (waiting().some(({ onDevice }) => onDevice !== 'whole')) event.preventDefault()
}
