import { useEffect, useState } from 'react'

/** True once the flag has stayed true for a while; short waits then show nothing. */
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
