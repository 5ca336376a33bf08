import { useEffect, useState } from 'react'
import { twoDigits } from '@/core/text/twoDigits'

interface ElapsedOptions {
  start?: string | null
  /** Default: the current time. */
  end?: string | null
  running?: boolean
}

/** 04:09, and from one hour on 3:05:09 */
export function formatElapsed(milliseconds: number): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60]
  return `${hours ? `${hours}:` : ''}${twoDigits(minutes)}:${twoDigits(seconds % 60)}`
}

/** The time between `start` and `end` in milliseconds, updated every second while `running`. */
export function useElapsed({ start, end, running = false }: ElapsedOptions): number | null {
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    if (!running || !start) return
    const tick = () => setNow(Date.now())
    tick()
    const timer = setInterval(tick, 1000)
    return () => clearInterval(timer)
  }, [running, start])
  const from = Date.parse(start ?? '')
  const until = Date.parse(end ?? '')
  return Number.isNaN(from) ? null : (Number.isNaN(until) ? now : until) - from
}

export function useElapsedText(options: ElapsedOptions): string | null {
  const elapsed = useElapsed(options)
  return elapsed === null ? null : formatElapsed(elapsed)
}
