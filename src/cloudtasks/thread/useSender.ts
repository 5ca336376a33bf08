import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import { readAuthSession } from '@/auth/sessionRecord'
import type { Round, WaitingTurns } from './WaitingTurns'

interface Sender<Turn> {
  deliver: (turn: Turn) => Promise<unknown>
  /** As the server has told it; nothing while that is unknown. */
  latest?: Round | null
  /** Tells whoever leaves how the messages go out that wait on. */
  untilReturn?: () => string | undefined
}

/** The page that is open sends what waits, as soon as its round has ended. */
export function useSender<Turn extends { id: string; isDue?: boolean }>(
  turns: WaitingTurns<Turn>,
  { deliver, latest = null, untilReturn }: Sender<Turn>,
): void {
  const send = useEffectEvent(deliver)
  const tell = useEffectEvent(() => {
    const { items, error, sendingId } = turns.store.getState()
    const count = items.filter(({ id }) => id !== sendingId).length
    const how = untilReturn?.()
    // A sign-out has asked already, and a failure was told when it happened.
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
