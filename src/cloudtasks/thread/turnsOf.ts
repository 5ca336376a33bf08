import { readAuthSession } from '@/auth/sessionRecord'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import type { QueuedTurn } from '../sending/sendToTask'
import { wordsTurn } from '../sending/wordsTurn'
import { shelfOnDevice } from './shelfOnDevice'
import { WaitingTurns, type Shelf } from './WaitingTurns'

type Queue = WaitingTurns<QueuedTurn>

/** By the user and the place where the turns were written. They hold recordings, which no page is to take with it. */
const queues = new Map<string, Queue>()
onSessionEnd('drafts', () => queues.clear())

const keyOf = (draftKey: string): string => `${getDataOwner()} ${draftKey}`

/** The queue of one conversation. It outlasts the page, until the session ends, and goes on after "done" and "failed". */
export function turnsOf(draftKey: string): Queue {
  const key = keyOf(draftKey)
  const known = queues.get(key)
  if (known) return known
  const queue = new WaitingTurns(shelfOf(key), ['done', 'failed'])
  queues.set(key, queue)
  window.addEventListener('beforeunload', askBeforeLoss)
  return queue
}

/** Words stand on the device, for all windows; everything else waits in this one. */
function shelfOf(conversation: string): Shelf<QueuedTurn> {
  const device = shelfOnDevice(conversation)
  let known: readonly QueuedTurn[] = []
  return {
    key: device.key,
    read() {
      const words = device.read()
      const isLeft = (turn: QueuedTurn) => !turn.words || words.some(({ id }) => id === turn.id)
      const isNew = ({ id }: { id: string }) => !known.some((turn) => turn.id === id)
      return [...known.filter(isLeft), ...words.filter(isNew).map(wordsTurn)]
    },
    write(turns) {
      for (const turn of known) if (!turns.includes(turn)) turn.release()
      known = turns
      device.write(turns.flatMap(({ words }) => words ?? []))
    },
  }
}

const waiting = (): QueuedTurn[] => {
  const own = keyOf('')
  const queuesOfUser = readAuthSession() ? [...queues].filter(([key]) => key.startsWith(own)) : []
  return queuesOfUser.flatMap(([, { store }]) => store.getState().items)
}

/** Without those that the device counts as its own. */
export const countTurnsInMemory = (): number => waiting().filter(({ onDevice }) => !onDevice).length

/** Recordings, folders and very large files can't be kept. */
function askBeforeLoss(event: BeforeUnloadEvent): void {
  if (waiting().some(({ onDevice }) => onDevice !== 'whole')) event.preventDefault()
}
