import { useEffect, useEffectEvent, useState } from 'react'

/** If the list is pulled down at least this far, in px, lifting the finger triggers the action. */
export const PULL_TRIGGER_DISTANCE = 60
const MAX_PULL_PX = 110
const SLACK_PX = 8
const PHASE_MS = 320

export interface Pull {
  distance: number
  /**
   * "triggering": the list is held in place for a moment after the action has started. "settling": the list moves back.
   */
  phase: 'rest' | 'pulling' | 'triggering' | 'settling'
}

const AT_REST: Pull = { distance: 0, phase: 'rest' }

interface PullDownOptions {
  container: HTMLElement | null
  onPull: () => void
  enabled: boolean
}

/** Detects that one finger pulls down a list that is at its top. */
export function usePullDown({ container, onPull, enabled }: PullDownOptions): Pull {
  const [pull, setPull] = useState(AT_REST)
  const trigger = useEffectEvent(onPull)
  useEffect(() => {
    if (!container || !enabled) return undefined
    let from: { x: number; y: number } | undefined
    let distance: number | undefined
    let timer: ReturnType<typeof setTimeout> | undefined

    const settle = () => {
      setPull({ distance: 0, phase: 'settling' })
      timer = setTimeout(() => setPull(AT_REST), PHASE_MS)
    }
    const start = ({ touches }: TouchEvent) => {
      clearTimeout(timer)
      setPull(AT_REST)
      distance = undefined
      const [finger] = touches
      from = touches.length === 1 && finger ? { x: finger.clientX, y: finger.clientY } : undefined
    }
    const move = (event: TouchEvent) => {
      const [finger] = event.touches
      if (!from || !finger || event.touches.length !== 1) return
      const [dx, dy] = [finger.clientX - from.x, finger.clientY - from.y]
      if (distance === undefined) {
        if (Math.abs(dx) > Math.abs(dy) || Math.abs(dy) <= SLACK_PX) return
        if (dy < 0 || container.scrollTop > 0) {
          from = undefined
          return
        }
      }
      if (event.cancelable) event.preventDefault()
      distance = Math.min(MAX_PULL_PX, Math.round(Math.max(0, dy) / 2))
      setPull({ distance, phase: 'pulling' })
    }
    const end = () => {
      const pulled = distance
      from = distance = undefined
      if (pulled === undefined) return
      if (pulled < PULL_TRIGGER_DISTANCE) return settle()
      setPull({ distance: pulled, phase: 'triggering' })
      timer = setTimeout(settle, PHASE_MS)
      trigger()
    }
    const cancel = () => {
      from = distance = undefined
      setPull(AT_REST)
    }
    container.addEventListener('touchstart', start, { passive: true })
    container.addEventListener('touchmove', move, { passive: false })
    container.addEventListener('touchend', end)
    container.addEventListener('touchcancel', cancel)
    return () => {
      clearTimeout(timer)
      setPull(AT_REST)
      container.removeEventListener('touchstart', start)
      container.removeEventListener('touchmove', move)
      container.removeEventListener('touchend', end)
      container.removeEventListener('touchcancel', cancel)
    }
  }, [container, enabled])
  return pull
}
