import { useState, type KeyboardEvent } from 'react'

/**
 * Makes many days one Tab stop: arrow keys lead from day to day, Home and End to the first and last. The left and right
 * arrow keys move by `across` days. Each day is an element with `data-date`.
 */
export function useDayKeys(days: readonly string[], across: number) {
  const [visited, setVisited] = useState<string>()
  const last = days.length - 1
  // The day visited last may have dropped out of the calendar at midnight. Then the last day takes its place.
  const current = visited !== undefined && days.includes(visited) ? visited : days[last]

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const at = days.indexOf(current!)
    const places: Partial<Record<string, number>> = {
      ArrowLeft: at - across,
      ArrowRight: at + across,
      ArrowUp: at - 1,
      ArrowDown: at + 1,
      Home: 0,
      End: last,
    }
    const next = places[event.key]
    if (next === undefined || event.altKey || event.ctrlKey || event.metaKey) return
    // Otherwise the key would also scroll the page, or switch to another tab of the page.
    event.preventDefault()
    event.stopPropagation()
    const day = days[next]
    if (day === undefined) return
    setVisited(day)
    event.currentTarget.querySelector<HTMLElement>(`[data-date="${day}"]`)?.focus()
  }
  return {
    group: { role: 'group', onKeyDown } as const,
    dayProps: (day: string) => ({ tabIndex: day === current ? 0 : -1, onFocus: () => setVisited(day) }),
  }
}
