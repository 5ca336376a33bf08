import { useEffect, useState, type RefObject } from 'react'

const FIELD = '[data-chat-input]'
const OPTION = '[data-composer-focus-option]'

const isPlace = (target: EventTarget | null): target is HTMLElement =>
  target instanceof Element && target.matches(`${FIELD}, ${OPTION}`)

/** Down goes from the field to the first suggestion and on, Up the same way back. */
function moveByArrow(event: KeyboardEvent, dock: Element): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (!step || event.defaultPrevented || !isPlace(event.target)) return
  const field = dock.querySelector<HTMLTextAreaElement>(FIELD)
  // In a text the arrows move the caret.
  if (!field || field.value) return
  const places = [field, ...dock.querySelectorAll<HTMLElement>(OPTION)]
  const next = places[places.indexOf(event.target) + step]
  if (!next) return
  event.preventDefault()
  next.focus()
}

/** Whether the user is at the composer that the figure lies on: in its field or at one of its suggestions. */
export function useEngagement(view: RefObject<Element | null>): boolean {
  const [isEngaged, setIsEngaged] = useState(false)
  useEffect(() => {
    const dock = view.current?.closest('[data-chat-dock]')
    if (!dock) return undefined
    const stop = new AbortController()
    const { signal } = stop
    const come = ({ target }: Event) => isPlace(target) && setIsEngaged(true)
    setIsEngaged(isPlace(document.activeElement) && dock.contains(document.activeElement))
    dock.addEventListener('focusin', come, { signal })
    dock.addEventListener('click', come, { signal })
    dock.addEventListener(
      'focusout',
      (event) => {
        const next = (event as FocusEvent).relatedTarget
        if (!isPlace(next) || !dock.contains(next)) setIsEngaged(false)
      },
      { signal },
    )
    dock.addEventListener('keydown', (event) => moveByArrow(event as KeyboardEvent, dock), { signal })
    return () => stop.abort()
  }, [view])
  return isEngaged
}
