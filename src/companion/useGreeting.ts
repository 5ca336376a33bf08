import { useEffect, useRef, useState, type RefObject } from 'react'
import { useCompanionVisibility } from './useCompanionVisibility'
import { useDataSaving } from './useDataSaving'

const GREETING_MS = 4_800
const GREETING_DELAY_MS = 600

/** The number of the greeting that is running; 0 without one. Only one companion greets at a time. */
let currentTurn = 0
let lastTurn = 0

const takeTurn = (own: number): number => {
  if (currentTurn && currentTurn !== own) return 0
  currentTurn = lastTurn += 1
  return currentTurn
}

interface GreetingOptions {
  view: RefObject<Element | null>
  active?: boolean
  /** Whether the companion greets once by itself, soon after it came into view. */
  autoPlay?: boolean
}

/**
 * `turn` is 0 while the companion doesn't move, and a new number for each greeting. Used as a `key`, it restarts the
 * animation.
 */
export function useGreeting({ view, active = true, autoPlay = true }: GreetingOptions) {
  const { visible, reduced } = useCompanionVisibility(view)
  const isSaving = useDataSaving()
  const isAllowed = active && visible && !reduced
  const [turn, setTurn] = useState(0)
  const hasGreeted = useRef(false)

  const start = () => {
    if (!isAllowed) return
    hasGreeted.current = true
    setTurn(takeTurn(turn))
  }

  useEffect(() => {
    if (!turn) return undefined
    const timer = setTimeout(() => setTurn(0), isAllowed ? GREETING_MS : 0)
    return () => clearTimeout(timer)
  }, [turn, isAllowed])
  useEffect(
    () => () => {
      if (currentTurn === turn) currentTurn = 0
    },
    [turn],
  )
  useEffect(() => {
    if (!autoPlay || !isAllowed || isSaving) return undefined
    const timer = setTimeout(() => {
      if (hasGreeted.current) return
      hasGreeted.current = true
      setTurn(takeTurn(0))
    }, GREETING_DELAY_MS)
    return () => clearTimeout(timer)
  }, [autoPlay, isAllowed, isSaving])
  return { isAllowed, turn: isAllowed ? turn : 0, start, stop: () => setTurn(0) }
}
