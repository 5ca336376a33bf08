import type { KeyboardEvent } from 'react'

const cardsIn = (root: Element) => [...root.querySelectorAll<HTMLElement>('[data-list-row-id]')]

/** The Tab key goes through the diaries by their dates. The browser would go down one column after the other. */
export function tabByDate(event: KeyboardEvent<HTMLElement>, ids: readonly string[]): void {
  const { target, currentTarget: list, key, shiftKey } = event
  if (key !== 'Tab' || !(target instanceof HTMLElement) || target.dataset.listRowId === undefined) return
  const cards = cardsIn(list)
  const placeOf = ({ dataset }: HTMLElement) => ids.indexOf(dataset.listRowId!)
  const byDate = [...cards].sort((a, b) => placeOf(a) - placeOf(b))
  const next = byDate[byDate.indexOf(target) + (shiftKey ? -1 : 1)]
  if (next) event.preventDefault()
  // From the outermost card the browser itself finds the way out of the list.
  ;(next ?? cards.at(shiftKey ? 0 : -1))?.focus({ preventScroll: !next })
}
