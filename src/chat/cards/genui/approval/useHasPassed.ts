import { useEffect, useState } from 'react'

const CHECK_MS = 1_000

/** Whether `time` has passed. Renders the component again when it passes. */
export function useHasPassed(time: string | null | undefined): boolean {
  const moment = Date.parse(time ?? '')
  const [now, setNow] = useState(Date.now)
  const isPassed = moment <= now
  useEffect(() => {
    if (isPassed || Number.isNaN(moment)) return
    const timer = setInterval(() => Date.now() >= moment && setNow(Date.now()), CHECK_MS)
    return () => clearInterval(timer)
  }, [isPassed, moment])
  return isPassed
}
