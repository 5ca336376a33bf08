import { useLayoutEffect, useMemo, useRef } from 'react'

type Handler = (...values: unknown[]) => unknown

/**
 * Returns the same handlers as functions whose identity never changes. The page around a long list creates new handlers
 * at every render. If the rows got those, each letter typed on the page would render all memoized rows again.
 */
export function useStableHandlers<Handlers extends object>(handlers: Handlers): Handlers {
  const latest = useRef(handlers)
  useLayoutEffect(() => {
    latest.current = handlers
  })
  // A missing handler stays missing, because rows offer only the actions that have a handler.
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
