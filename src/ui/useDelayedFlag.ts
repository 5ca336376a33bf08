import { useEffect, useState } from 'react'

/** True once `flag` has been true for `delayMs`, so that short waits show no loading indicator. */
export function useDelayedFlag(flag: boolean, delayMs = 2_000): boolean {
  const [isLong, setIsLong] = useState(false)
  if (!flag && isLong) setIsLong(false)
  useEffect(() => {
    if (!flag) return
    const timer = setTimeout(() => setIsLong(true), delayMs)
    return () => clearTimeout(timer)
  }, [flag, delayMs])
  return flag && isLong
}
