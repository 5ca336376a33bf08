import { useEffect, useReducer } from 'react'

/** Whole seconds until a moment; a started one counts. */
export const secondsUntil = (endsAt: number): number => Math.max(0, Math.ceil((endsAt - Date.now()) / 1000))

const count = (_: unknown, endsAt: number) => ({ endsAt, secondsLeft: secondsUntil(endsAt) })

/** The seconds left, and how to set the moment they run to; a past one ends the countdown. */
export function useCountdown(): [secondsLeft: number, setEndsAt: (endsAt: number) => void] {
  const [state, setEndsAt] = useReducer(count, { endsAt: 0, secondsLeft: 0 })
  useEffect(() => {
    if (!state.secondsLeft) return undefined
    const timer = setTimeout(() => setEndsAt(state.endsAt), 1000)
    return () => clearTimeout(timer)
  }, [state])
  return [state.secondsLeft, setEndsAt]
}
