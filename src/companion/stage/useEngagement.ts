import { useEffect, useSyncExternalStore } from 'react'

const FIELD = '[data-chat-input]'
const OPTION = '[data-composer-focus-option]'

const isPlace = (target: EventTarget | null): target is HTMLElement =>
  target instanceof Element && target.matches(`${FIELD}, ${OPTION}`)

/** The Down key moves the focus from the field to the suggestions, and the Up key moves it back. */
function moveByArrow(event: KeyboardEvent, dock: Element): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step || event.defaultPrevented || !isPlace(event.target)) return
  const field = dock.querySelector<HTMLTextAreaElement>(FIELD)
  // In a field with text, the arrow keys move the caret.
  if (!field || field.value) return
  const places = [field, ...dock.querySelectorAll<HTMLElement>(OPTION)]
  const next = places[places.indexOf(event.target) + step]
  if (!next) return
  event.preventDefault()
  // The suggestions are hidden when the field loses the focus, and a hidden suggestion can't be focused. This attribute
  // keeps them visible until the focus has moved.
  dock.setAttribute('data-moves-focus', '')
  next.focus()
  dock.removeAttribute('data-moves-focus')
}

const watchFocus = (onChange: () => void) => {
  document.addEventListener('focusin', onChange)
  document.addEventListener('focusout', onChange)
  return () => {
    document.removeEventListener('focusin', onChange)
    document.removeEventListener('focusout', onChange)
  }
}

/** Whether the user is at this composer: in its field or at one of its suggestions. */
export function useEngagement(dock: Element | null): boolean {
  const focused = useSyncExternalStore(watchFocus, () => document.activeElement)
  useEffect(() => {
    if (!dock) return undefined
    const move = (event: Event) => moveByArrow(event as KeyboardEvent, dock)
    dock.addEventListener('keydown', move)
    return () => dock.removeEventListener('keydown', move)
  }, [dock])
  return isPlace(focused) && dock !== null && dock.contains(focused)
}
