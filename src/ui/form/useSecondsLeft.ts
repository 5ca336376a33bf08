import { useEffect, useReducer } from 'react'

/** Whole seconds until `endsAt`, rounded up. */
export const secondsUntil = (endsAt: number): number => Math.max(0, Math.ceil((endsAt - Date.now()) / 1000))

const count = (_: unknown, endsAt: number) => ({ endsAt, secondsLeft: secondsUntil(endsAt) })

/**
 * A countdown in seconds, and a function that sets when it ends; a time in the past stops it. `atFirst` is the number
 * of seconds at the start.
 */
export function useSecondsLeft(atFirst = 0): [secondsLeft: number, setEndsAt: (endsAt: number) => void] {
  const [state, setEndsAt] = useReducer(count, atFirst, (seconds) => count(undefined, Date.now() + seconds * 1000))
  useEffect(() => {
    if (!state.secondsLeft) return undefined
    const timer = setTimeout(() => setEndsAt(state.endsAt), 1000)
    return () => clearTimeout(timer)
  }, [state])
  return [state.secondsLeft, setEndsAt]
}
