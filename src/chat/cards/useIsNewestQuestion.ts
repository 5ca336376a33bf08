import { useEffect, useState, useSyncExternalStore } from 'react'

/** Where the open questions of the page stand. */
const questions = new Set<Element>()
const listeners = new Set<() => void>()
let newest: Element | null = null

function findNewest(): void {
  const isBelow = (above: Element, each: Element) =>
    (above.compareDocumentPosition(each) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
  // Older messages are drawn later, when the list is scrolled up to them.
  const lowest = [...questions].reduce<Element | null>((low, each) => (!low || isBelow(low, each) ? each : low), null)
  if (lowest === newest) return
  newest = lowest
  listeners.forEach((listener) => listener())
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Only the newest question that waits for an answer has a solid button. The element stands while it is open. */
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
