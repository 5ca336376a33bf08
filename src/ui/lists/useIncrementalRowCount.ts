import { startTransition, useEffect, useState } from 'react'

/** The user's tap waits for these rows. The rest of the screen follows within a few frames. */
const FIRST = 5
const STEP = 10

/**
 * How many rows of a long list to render: a few at once, then more in small steps, so that the tap that opens the list
 * doesn't wait for all of them. Rendered rows stay.
 */
export function useIncrementalRowCount(total: number): number {
  const [count, setCount] = useState(FIRST)
  useEffect(() => {
    if (count >= total) return undefined
    const next = setTimeout(() => startTransition(() => setCount(count + STEP)))
    return () => clearTimeout(next)
  }, [count, total])
  return Math.min(count, total)
}
