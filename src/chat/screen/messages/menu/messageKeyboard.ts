import type { FocusEvent, KeyboardEvent } from 'react'
import { nearestScroller } from '@/ui/layout/nearScroller'

/**
 * Keyboard navigation between messages. All messages of a conversation are one stop of the Tab key. The arrow keys move
 * from one to the next, and Enter opens the menu of the focused one. It works on the DOM, so that no row is rendered
 * again.
 */

const STOP = '[data-message-stop]'

const messagesAround = (box: Element): HTMLElement[] => [
  ...(nearestScroller(box) ?? document).querySelectorAll<HTMLElement>(STOP),
]

/** Makes the focused message the one to which Tab returns. */
export function makeTabStop({ currentTarget, target }: FocusEvent<HTMLElement>): void {
  if (target !== currentTarget) return
  for (const other of messagesAround(currentTarget)) other.tabIndex = other === currentTarget ? 0 : -1
}

/** The message to which a key moves the focus; undefined for keys that don't move it. */
function messageForKey(box: HTMLElement, key: string): HTMLElement | undefined {
  const stops = messagesAround(box)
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

export function handleMessageKey(event: KeyboardEvent<HTMLElement>): void {
  const { currentTarget: box, target, key } = event
  // Ignores keys that are pressed on a button inside the message.
  if (target !== box || event.altKey || event.ctrlKey || event.metaKey) return
  const next = messageForKey(box, key)
  if (next) {
    event.preventDefault()
    next.focus({ preventScroll: true })
    next.scrollIntoView({ block: 'nearest' })
  }
  // In selection mode the messages have no menu.
  if (key !== 'Enter' || getComputedStyle(box).pointerEvents === 'none') return
  event.preventDefault()
  const { left, top, width } = box.getBoundingClientRect()
  const at = { clientX: left + Math.min(24, width / 2), clientY: Math.min(Math.max(top + 16, 0), innerHeight - 1) }
  // Opens the menu with the same event that the menu key of a keyboard sends.
  box.dispatchEvent(new MouseEvent('contextmenu', { ...at, bubbles: true, cancelable: true }))
}

/**
 * Focuses a menu that was opened by keyboard, and lets the arrow keys move through it. When the menu closes, call the
 * returned function: it gives the focus back to the message.
 */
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
