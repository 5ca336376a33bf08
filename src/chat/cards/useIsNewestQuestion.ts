import { useEffect, useState, useSyncExternalStore } from 'react'

/** The elements of all open questions on the page. */
const questions = new Set<Element>()
const listeners = new Set<() => void>()
let newest: Element | null = null

function findNewest(): void {
  const isBelow = (above: Element, each: Element) =>
    (above.compareDocumentPosition(each) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
  // Compares positions, not the order of rendering: older messages are rendered later, when the user scrolls up.
  const lowest = [...questions].reduce<Element | null>((low, each) => (!low || isBelow(low, each) ? each : low), null)
  if (lowest === newest) return
  newest = lowest
  listeners.forEach((listener) => listener())
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/**
 * `isNewest` is true for the newest question that the user hasn't answered yet. Only this one has a highlighted button.
 * Set `questionRef` on an element of the question until it is answered.
 */
export function useIsNewestQuestion() {
  const [element, setElement] = useState<Element | null>(null)
  useEffect(() => {
    if (!element) return
    questions.add(element)
    findNewest()
    return () => {
      questions.delete(element)
      findNewest()
    }
  }, [element])
  const lowest = useSyncExternalStore(subscribe, () => newest)
  return { questionRef: setElement, isNewest: element !== null && element === lowest }
}
