import { useLayoutEffect, useRef, useState } from 'react'

export interface SegmentSwitch {
  from: number
  to: number
  /** 1 towards a higher index, -1 towards a lower one. */
  direction: 1 | -1
  animated: boolean
}

interface SwitchAnimationOptions {
  index: number
  enabled: boolean
  /** The last change came from a swipe, which has moved the panes already. */
  swiped: boolean
}

const SLIDE_MS = 300
const SLIDE_LIMIT_MS = 380
/** How long both panes stay visible after a swipe. */
const SWIPED_MS = 340
const EASING = 'cubic-bezier(0.22, 1, 0.36, 1)'

/** Tells which two panes are being switched, and animates those that were passed to `registerNode`. */
export function useSegmentSwitchAnimation({ index, enabled, swiped }: SwitchAnimationOptions) {
  const [view, setView] = useState<{ index: number; switching: SegmentSwitch | null }>({ index, switching: null })
  const nodes = useRef(new Map<number, HTMLElement>())
  const drop = () => setView((current) => ({ ...current, switching: null }))

  if (view.index !== index) {
    const direction = index > view.index ? 1 : -1
    setView({ index, switching: enabled ? { from: view.index, to: index, direction, animated: !swiped } : null })
  } else if (view.switching && !enabled) drop()

  const { switching } = view
  useLayoutEffect(() => {
    if (!switching) return
    const moves = switching.animated ? slidePanes(nodes.current, switching) : []
    let isReplaced = false
    const finish = () => {
      if (!isReplaced) drop()
    }
    if (moves.length) Promise.allSettled(moves.map((move) => move.finished)).then(finish, finish)
    const timer = setTimeout(finish, switching.animated ? SLIDE_LIMIT_MS : SWIPED_MS)
    return () => {
      isReplaced = true
      clearTimeout(timer)
      moves.forEach((move) => move.cancel())
    }
  }, [switching])

  const registerNode = (pane: number, node: HTMLElement | null) => {
    if (node) nodes.current.set(pane, node)
    else nodes.current.delete(pane)
  }
  return { switching, registerNode, cancelAnimatedSwitch: drop }
}

function slidePanes(nodes: ReadonlyMap<number, HTMLElement>, { from, to, direction }: SegmentSwitch): Animation[] {
  const slide = (pane: number, start: number, end: number): Animation[] => {
    const frames = [{ transform: `translateX(${start}%)` }, { transform: `translateX(${end}%)` }]
    const move = nodes.get(pane)?.animate?.(frames, { duration: SLIDE_MS, easing: EASING })
    return move ? [move] : []
  }
  return [...slide(from, 0, -100 * direction), ...slide(to, 100 * direction, 0)]
}
