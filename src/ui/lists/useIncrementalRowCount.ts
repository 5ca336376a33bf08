import { startTransition, useEffect, useState } from 'react'

/** The number of rows in the first render. The tap that opens the list has to wait for them. */
const FIRST = 5
const STEP = 10

/**
 * How many rows of a long list to render: first a few, then more in small steps, so that the tap that opens the list
 * doesn't wait for all of them.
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
