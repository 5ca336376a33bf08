import { readAuthSession } from '@/auth/sessionRecord'
import { holdUnsentText, readChatDraft, saveChatDraft, withEarlierWords } from '@/chat/engine/drafts/chatDrafts'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import type { QueuedTurn } from '../sending/sendToTask'
import { WaitingTurns, type Shelf } from './WaitingTurns'

type Queue = WaitingTurns<QueuedTurn>

/** By the user and the place where the turns were written. They hold recordings, which no page is to take with it. */
const queues = new Map<string, Queue>()
onSessionEnd('drafts', () => queues.clear())

const keyOf = (draftKey: string): string => `${getDataOwner()} ${draftKey}`

/** The queue of one conversation. It outlasts the page, until the session ends, and goes on after "done" and "failed". */
export function turnsInMemory(draftKey: string): Queue {
  const key = keyOf(draftKey)
  const queue = queues.get(key) ?? new WaitingTurns(shelfInMemory(key), ['done', 'failed'])
  queues.set(key, queue)
  return queue
}

function shelfInMemory(name: string): Shelf<QueuedTurn> {
  let kept: readonly QueuedTurn[] = []
  return {
    name,
    read: () => kept,
    write(turns) {
      for (const turn of kept) if (!turns.includes(turn)) turn.release()
      kept = turns
    },
  }
}

/** To be called by a page with a composer, after that has begun to listen: it keeps its own text first. */
export function keepTextsWhenClosed(): void {
  const listeners = [
    [window, 'beforeunload', askBeforeLoss],
    [window, 'pagehide', leave],
    [document, 'visibilitychange', keepTexts],
  ] as const
  for (const [target, event, listener] of listeners) {
    target.removeEventListener(event, listener as EventListener)
    target.addEventListener(event, listener as EventListener)
  }
}

let isLeaving = false

function leave(): void {
  isLeaving = true
  keepTexts()
  // Browsers may bring the page back as it was, and the turns with it.
  window.addEventListener('pageshow', () => (isLeaving = false), { once: true })
}

const waiting = (): [string, Queue][] => {
  const own = keyOf('')
  return readAuthSession() ? [...queues].filter(([key]) => key.startsWith(own)) : []
}

/** Without those that the device counts as its own. */
export const countTurnsInMemory = (): number =>
  waiting().reduce((sum, [, { store }]) => sum + store.getState().items.filter(({ isKept }) => !isKept).length, 0)

/**
 * The words wait in the field for the next start. On its way out a page is hidden once more, and the composer then writes
 * its own text over the draft.
 */
function keepTexts(): void {
  if (!isLeaving) return
  for (const [key, { store }] of waiting()) {
    const draftKey = key.slice(keyOf('').length)
    const { items, sendingId } = store.getState()
    const textOf = (turns: readonly QueuedTurn[]) =>
      turns
        .flatMap(({ displayMessages }) => displayMessages.map(({ content }) => content?.trim()))
        .filter(Boolean)
        .join('\n\n')
    holdUnsentText(draftKey, textOf(items.filter(({ id }) => id === sendingId)))
    const text = textOf(items.filter(({ id }) => id !== sendingId))
    const written = readChatDraft(draftKey)?.text ?? ''
    const whole = withEarlierWords(text, written, true)
    if (!text || whole === written) continue
    saveChatDraft(draftKey, whole)
    window.addEventListener('pageshow', () => saveChatDraft(draftKey, written), { once: true })
  }
}

/** Recordings, folders and very large files can't be kept. */
function askBeforeLoss(event: BeforeUnloadEvent): void {
  const comesBack = ({ isKept, displayMessages }: QueuedTurn) =>
    isKept || displayMessages.every(({ type }) => type === 'text')
  if (!waiting().every(([, { store }]) => store.getState().items.every(comesBack))) event.preventDefault()
}
