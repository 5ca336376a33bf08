import { useEffect, useEffectEvent, useState } from 'react'

interface Question<T> {
  /** Identifies the request: a new key sends a new one. Without a key nothing is requested. */
  key: string | undefined
  ask: (signal: AbortSignal) => Promise<T>
  onFailure?: (failure: unknown) => void
}

interface Answer<T> {
  run: string
  data?: T
  failure?: unknown
}

/**
 * Sends a request once, and again on `retry`. Use it for forms, whose fields must be filled with the latest values and
 * must not change while the user types, and for decrypted content, which must not stay in a cache. Everything else uses
 * `useLocalFirstQuery`. A late response to an earlier key is ignored.
 */
export function useUncachedRequest<T>({ key, ask, onFailure }: Question<T>) {
  const [latest, setLatest] = useState<Answer<T>>()
  const [attempt, setAttempt] = useState(0)
  const run = `${attempt} ${key}`
  const askNow = useEffectEvent(ask)
  const tell = useEffectEvent((failure: unknown) => onFailure?.(failure))
  const isAsked = key !== undefined
  useEffect(() => {
    if (!isAsked) return
    const request = new AbortController()
    const { signal } = request
    askNow(signal).then(
      (data) => !signal.aborted && setLatest({ run, data }),
      (failure: unknown) => {
        if (signal.aborted) return
        tell(failure)
        setLatest({ run, failure })
      },
    )
    return () => request.abort()
  }, [isAsked, run])
  const answer = latest?.run === run ? latest : undefined
  return {
    data: answer?.data,
    failure: answer?.failure,
    hasFailed: answer !== undefined && 'failure' in answer,
    isLoading: isAsked && !answer,
    retry: () => setAttempt((count) => count + 1),
  }
}
