import type { KeyboardEvent } from 'react'

const cardsIn = (root: Element) => [...root.querySelectorAll<HTMLElement>('[data-list-row-id]')]

/** Makes the Tab key move through the diaries by date. The browser's own order is column by column. */
export function tabByDate(event: KeyboardEvent<HTMLElement>, ids: readonly string[]): void {
  const { target, currentTarget: list, key, shiftKey } = event
  if (key !== 'Tab' || !(target instanceof HTMLElement) || target.dataset.listRowId === undefined) return
  const cards = cardsIn(list)
  const placeOf = ({ dataset }: HTMLElement) => ids.indexOf(dataset.listRowId!)
  const byDate = [...cards].sort((a, b) => placeOf(a) - placeOf(b))
  const next = byDate[byDate.indexOf(target) + (shiftKey ? -1 : 1)]
  if (next) event.preventDefault()
  // After the last diary, Tab has to leave the list. The browser only does this from the last card in the DOM (with
  // Shift, from the first), so the focus moves there before the browser handles the key.
  ;(next ?? cards.at(shiftKey ? 0 : -1))?.focus({ preventScroll: !next })
}
