import { prefersReducedMotion } from '@/ui/layout/reducedMotion'

/**
 * Android shrinks the window only after the animation of its keyboard. Until then this code moves the chat's composer
 * along with the keyboard, and back again when the keyboard closes.
 */
export interface ImeMotion {
  show(keyboardHeight: number): void
  /** `final` is false when the keyboard begins to close, and true when the system reports that it is closed. */
  hide(final: boolean): void
  dispose(): void
}

type Phase = 'closed' | 'opening' | 'open' | 'closing'

const SHOW_MS = 200
const HIDE_MS = 190
const CLOSE_LIMIT_MS = 800
/** The maximum height of the system bars below the window. */
const SYSTEM_BAR_PX = 48
/** Up to this difference, the window counts as back at its full height. */
const GROWN_BACK_PX = 2
const EASING = 'cubic-bezier(.22,.61,.36,1)'

const root = document.documentElement
const px = (name: string, element: Element = root): number =>
  parseFloat(getComputedStyle(element).getPropertyValue(name)) || 0

export function createImeMotion(onClosed: () => void): ImeMotion {
  let phase: Phase = 'closed'
  let baseHeight = window.innerHeight
  let offset = 0
  let requestedHeight = 0
  let openOverlap = 0
  let hideAnimation: 'pending' | 'running' | 'finished' = 'pending'
  let closeRequested = false
  let closeTimer: ReturnType<typeof setTimeout> | undefined
  let stopAnimation: (() => void) | undefined

  const overlap = () => Math.max(0, baseHeight - window.innerHeight)
  const setOffset = (value: number) => {
    offset = value
    root.style.setProperty('--chat-ime-offset', `${value}px`)
  }
  const motionOn = () => {
    root.style.setProperty('--chat-ime-viewport', `${baseHeight}px`)
    setOffset(offset)
    root.setAttribute('data-chat-ime-motion', 'on')
  }
  const motionOff = () => {
    root.removeAttribute('data-chat-ime-motion')
    root.style.removeProperty('--chat-ime-offset')
    root.style.removeProperty('--chat-ime-viewport')
  }
  const halt = () => {
    stopAnimation?.()
    stopAnimation = undefined
  }

  const animate = (target: number, duration: number, done: () => void) => {
    halt()
    const finish = () => {
      stopAnimation = undefined
      setOffset(target)
      done()
    }
    if (offset === target || prefersReducedMotion()) {
      finish()
      return
    }
    const docks = [...document.querySelectorAll<HTMLElement>('[data-chat-keyboard-dock]')].filter(
      (dock) => dock.getClientRects().length && typeof dock.animate === 'function',
    )
    const move = docks.length ? moveDocks(docks, { from: offset, to: target, duration }, finish) : undefined
    stopAnimation = move
      ? () => setOffset(move.stop(overlap()))
      : moveByFrames(offset, target, duration, setOffset, finish)
  }

  const finishClose = () => {
    clearTimeout(closeTimer)
    phase = 'closed'
    offset = 0
    openOverlap = 0
    baseHeight = window.innerHeight
    onClosed()
    motionOff()
  }
  const settle = () => {
    const covered = overlap()
    if (covered <= 0 || covered < requestedHeight - SYSTEM_BAR_PX) return
    halt()
    openOverlap = covered
    phase = 'open'
    motionOff()
  }
  const runHide = () => {
    if (hideAnimation !== 'pending' || overlap() > GROWN_BACK_PX) return
    hideAnimation = 'running'
    animate(0, HIDE_MS, () => {
      hideAnimation = 'finished'
      if (closeRequested) finishClose()
    })
  }

  const show = (keyboardHeight: number) => {
    if (!Number.isFinite(keyboardHeight) || keyboardHeight <= 0) return
    clearTimeout(closeTimer)
    if (phase === 'open') return
    closeRequested = false
    if (phase === 'opening' && keyboardHeight === requestedHeight) return
    if (phase !== 'opening') {
      halt()
      offset = Math.max(phase === 'closed' ? 0 : offset, overlap())
      phase = 'opening'
      motionOn()
    }
    requestedHeight = keyboardHeight
    const systemBar = Math.min(SYSTEM_BAR_PX, Math.max(0, window.screen.height - baseHeight))
    animate(Math.max(0, keyboardHeight - systemBar), SHOW_MS, settle)
  }

  const hide = (final: boolean) => {
    if (phase === 'closed') {
      if (final) onClosed()
      return
    }
    if (phase !== 'closing') {
      halt()
      offset = Math.max(phase === 'open' ? openOverlap : offset, overlap())
      phase = 'closing'
      hideAnimation = 'pending'
      closeRequested = false
      motionOn()
      closeTimer = setTimeout(() => {
        halt()
        finishClose()
      }, CLOSE_LIMIT_MS)
    }
    closeRequested ||= final
    if (closeRequested && hideAnimation === 'finished') finishClose()
    else runHide()
  }

  const resized = () => {
    if (phase === 'closed') baseHeight = window.innerHeight
    if (phase === 'opening') settle()
    if (phase === 'open') {
      if (overlap() <= GROWN_BACK_PX) hide(false)
      else openOverlap = overlap()
    } else if (phase === 'closing') runHide()
  }
  const turned = () => {
    halt()
    finishClose()
  }
  window.addEventListener('resize', resized)
  window.addEventListener('orientationchange', turned)

  return {
    show,
    hide,
    dispose() {
      window.removeEventListener('resize', resized)
      window.removeEventListener('orientationchange', turned)
      clearTimeout(closeTimer)
      halt()
      motionOff()
    },
  }
}

interface Move {
  from: number
  to: number
  duration: number
}

/** Moves the composers with an animation. The returned `stop` ends it early, and returns how far they have moved. */
function moveDocks(docks: readonly HTMLElement[], { from, to, duration }: Move, finish: () => void) {
  const shiftFor = (dock: HTMLElement, offset: number) =>
    px('--chat-ime-dock-bottom', dock) -
    Math.max(0, Math.max(px('--chat-ime-tab-floor', dock), offset) - px('--chat-ime-resize', dock))
  const moves = docks.map((dock) =>
    dock.animate(
      [from, to].map((offset) => ({ transform: `translateY(${shiftFor(dock, offset)}px)` })),
      { duration, easing: EASING, fill: 'forwards' },
    ),
  )
  const cancel = () => moves.forEach((move) => move.cancel())
  moves[0]!.onfinish = () => {
    cancel()
    finish()
  }
  return {
    stop(overlap: number): number {
      const [dock] = docks
      const shift = /matrix(3d)?\((.+)\)/.exec(getComputedStyle(dock!).transform)
      const values = shift?.[2]!.split(',').map(Number)
      const reached = values?.[shift?.[1] ? 13 : 5]
      const progress = Number(moves[0]!.effect?.getComputedTiming().progress ?? 0)
      moves[0]!.onfinish = null
      cancel()
      return reached === undefined || Number.isNaN(reached)
        ? from + (to - from) * progress
        : Math.max(0, overlap + px('--chat-ime-dock-bottom', dock) - reached)
    },
  }
}

function moveByFrames(from: number, to: number, duration: number, set: (offset: number) => void, finish: () => void) {
  const start = performance.now()
  let frame = requestAnimationFrame(function step(now) {
    const elapsed = Math.min(1, Math.max(0, (now - start) / duration))
    set(from + (to - from) * (1 - (1 - elapsed) ** 3))
    if (elapsed < 1) frame = requestAnimationFrame(step)
    else finish()
  })
  return () => cancelAnimationFrame(frame)
}
