import { useLayoutEffect, useMemo, useRef } from 'react'

type Handler = (...values: unknown[]) => unknown

/**
 * The same handlers under functions that never change. A row of a long list is drawn again whenever one of
 * its handlers is another function, and the page around the list makes new ones with every letter typed.
 */
export function useStableHandlers<Handlers extends object>(handlers: Handlers): Handlers {
  const latest = useRef(handlers)
  useLayoutEffect(() => {
    latest.current = handlers
  })
  // What is not given stays away: rows offer only what the page can do.
  const given = Object.entries(handlers)
    .flatMap(([name, handler]) => (handler ? name : []))
    .join()
  return useMemo(() => {
    const call =
      (name: string): Handler =>
      (...values) =>
        (latest.current as Record<string, Handler | undefined>)[name]?.(...values)
    return Object.fromEntries(given.split(',').map((name) => [name, call(name)])) as Handlers
  }, [given])
}
