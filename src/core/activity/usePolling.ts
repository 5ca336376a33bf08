import { useEffect, useEffectEvent, useId, useRef } from 'react'
import { usePageActivity } from './PageActivity'
import { subscribeToPoll } from './pollGroups'

const MIN_INTERVAL_MS = 250

interface PollingOptions<Data> {
  enabled: boolean
  intervalMs?: number
  onPoll: (signal: AbortSignal) => Promise<Data>
  /** Whether to poll at once on mount. When the user returns to the page, it always polls at once. */
  pollImmediately?: boolean
  /**
   * What is polled (`resourceKey`) and for whom (`scopeKey`). Callers with the same keys share one request if they also
   * set `onData`.
   */
  resourceKey?: string
  scopeKey?: string
  onData?: (data: Data) => void
  requiresNetwork?: boolean
}

/** Calls `onPoll` regularly while the user can see the page. Callers with the same keys must request the same data. */
export function usePolling<Data>(options: PollingOptions<Data>): void {
  const { enabled, onPoll, pollImmediately = true, resourceKey, scopeKey, onData, requiresNetwork = true } = options
  const intervalMs = Math.max(MIN_INTERVAL_MS, options.intervalMs ?? 15_000)
  const { visible, canWork } = usePageActivity()
  const isActive = enabled && (requiresNetwork ? canWork : visible)
  const ownKey = useId()
  const isShared = resourceKey !== undefined && scopeKey !== undefined && onData !== undefined
  const key = isShared ? JSON.stringify([scopeKey, resourceKey]) : ownKey

  const poll = useEffectEvent((signal: AbortSignal) => onPoll(signal))
  const receive = useEffectEvent((data: unknown) => onData?.(data as Data))
  const hasSubscribed = useRef(false)
  const previous = useRef({ isActive: false, intervalMs, key })

  useEffect(() => {
    const before = previous.current
    previous.current = { isActive, intervalMs, key }
    if (!isActive) return
    const onlyIntervalChanged = before.isActive && before.key === key && before.intervalMs !== intervalMs
    const immediate = !onlyIntervalChanged && (hasSubscribed.current || pollImmediately)
    hasSubscribed.current = true
    return subscribeToPoll({
      key,
      immediate,
      intervalMs,
      poll: (signal) => poll(signal),
      receive: (data) => receive(data),
    })
    // `scopeKey` is a dependency, so that a new value, such as another user's id, requests new data at once.
  }, [isActive, intervalMs, pollImmediately, key, scopeKey])
}
