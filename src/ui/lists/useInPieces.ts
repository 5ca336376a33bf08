import { startTransition, useEffect, useState } from 'react'

/** A tap waits for these; the rest of a screen follows within a few frames. */
const FIRST = 5
const STEP = 10

/**
 * How many rows of a long list are drawn: the first at once, the others a few at a time, so that no tap waits
 * for all of them. What is drawn stays.
 */
export function useInPieces(total: number): number {
  const [count, setCount] = useState(FIRST)
  useEffect(() => {
    if (count >= total) return undefined
    const next = setTimeout(() => startTransition(() => setCount(count + STEP)))
    return () => clearTimeout(next)
  }, [count, total])
  return Math.min(count, total)
}
