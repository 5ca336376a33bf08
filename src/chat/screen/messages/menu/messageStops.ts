import type { FocusEvent, KeyboardEvent } from 'react'
import { nearestScroller } from '@/ui/layout/nearScroller'

/**
 * The messages of a conversation are one stop of the Tab key together: arrows lead from one to the next, and Enter
 * asks for the actions of the one that is reached. No row is drawn again for it.
 */

const STOP = '[data-message-stop]'

const stopsAround = (box: Element): HTMLElement[] => [
  ...(nearestScroller(box) ?? document).querySelectorAll<HTMLElement>(STOP),
]

/** Tab comes back to the message that was reached last. */
export function rememberStop({ currentTarget, target }: FocusEvent<HTMLElement>): void {
  if (target !== currentTarget) return
  for (const other of stopsAround(currentTarget)) other.tabIndex = other === currentTarget ? 0 : -1
}

/** Where an arrow leads from a message; `undefined` for other keys. */
function neighbour(box: HTMLElement, key: string): HTMLElement | undefined {
  const stops = stopsAround(box)
  const at = stops.indexOf(box)
  switch (key) {
    case 'ArrowUp':
      return stops[at - 1] ?? box
    case 'ArrowDown':
      return stops[at + 1] ?? box
    case 'Home':
      return stops[0]
    case 'End':
      return stops.at(-1)
    default:
      return undefined
  }
}

export function handleStopKey(event: KeyboardEvent<HTMLElement>): void {
  const { currentTarget: box, target, key } = event
  // Keys pressed on a button within belong to that button.
  if (target !== box || event.altKey || event.ctrlKey || event.metaKey) return
  const next = neighbour(box, key)
  if (next) {
    event.preventDefault()
    next.focus({ preventScroll: true })
    next.scrollIntoView({ block: 'nearest' })
  }
  // While messages are chosen, none of them can be pressed.
  if (key !== 'Enter' || getComputedStyle(box).pointerEvents === 'none') return
  event.preventDefault()
  const { left, top, width } = box.getBoundingClientRect()
  const at = { clientX: left + Math.min(24, width / 2), clientY: Math.min(Math.max(top + 16, 0), innerHeight - 1) }
  // As the menu key does.
  box.dispatchEvent(new MouseEvent('contextmenu', { ...at, bubbles: true, cancelable: true }))
}

/** A menu that was opened by keys has the focus, its arrows lead through it, and in the end the message has it again. */
export function focusMenu(menu: HTMLElement, box: HTMLElement): () => void {
  const buttons = () => [...menu.querySelectorAll<HTMLElement>('button:not(:disabled)')]
  if (document.activeElement === box && box.matches(':focus-visible')) buttons()[0]?.focus({ preventScroll: true })
  const move = (event: globalThis.KeyboardEvent) => {
    const step = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }[event.key]
    const all = buttons()
    const at = all.indexOf(event.target as HTMLElement)
    if (!step || at < 0) return
    event.preventDefault()
    all[(at + step + all.length) % all.length]!.focus()
  }
  menu.addEventListener('keydown', move)
  return () => {
    menu.removeEventListener('keydown', move)
    if (menu.contains(document.activeElement)) box.focus({ preventScroll: true })
  }
}
