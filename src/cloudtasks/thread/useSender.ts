import { useEffect, useEffectEvent } from 'react'
import { keepTextsWhenClosed } from './turnsInMemory'
import type { Round, WaitingTurns } from './WaitingTurns'

interface Sender<Turn> {
  deliver: (turn: Turn) => Promise<unknown>
  /** As the server has told it; nothing while that is unknown. */
  latest?: Round | null
}

/** The page that is open sends what waits, as soon as its round has ended. */
export function useSender<Turn extends { id: string; isDue?: boolean }>(
  turns: WaitingTurns<Turn>,
  { deliver, latest = null }: Sender<Turn>,
): void {
  const send = useEffectEvent(deliver)
  useEffect(() => {
    keepTextsWhenClosed()
    return turns.enter((turn) => send(turn))
  }, [turns])
  useEffect(() => turns.follow(latest), [turns, latest])
}
