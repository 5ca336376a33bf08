import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import { readAuthSession } from '@/auth/sessionRecord'
import type { Round, TurnQueue } from './TurnQueue'

interface Sender<Turn> {
  deliver: (turn: Turn) => Promise<unknown>
  /** The latest round according to the server; null or undefined while it is unknown. */
  latest?: Round | null
  /** Returns a text that tells a user who leaves the page when the queued messages will be sent. */
  untilReturn?: () => string | undefined
}

/** Lets the open page send queued turns, as soon as a round has ended. */
export function useTurnSender<Turn extends { id: string; isDue?: boolean }>(
  turns: TurnQueue<Turn>,
  { deliver, latest = null, untilReturn }: Sender<Turn>,
): void {
  const send = useEffectEvent(deliver)
  const tell = useEffectEvent(() => {
    const { items, error, sendingId } = turns.store.getState()
    const count = items.filter(({ id }) => id !== sendingId).length
    const how = untilReturn?.()
    // No toast after a failure, because the user has already seen the error. No toast at a sign-out either, because the
    // app has already asked about the queue.
    if (count && how && !error && readAuthSession()) toast.info(`还有 ${count} 条待发送，${how}`)
  })
  useEffect(() => {
    const leave = turns.enter((turn) => send(turn))
    return () => {
      leave()
      tell()
    }
  }, [turns])
  useEffect(() => turns.follow(latest), [turns, latest])
}
