import { useEffect, useEffectEvent, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

type Prepared<T> = { state: 'loading' } | { state: 'ready'; content: T } | { state: 'error' }

/** Prepares a file's content for a view. Results for an earlier file are ignored. */
export function usePreparedContent<T>(
  blob: Blob,
  prepare: (blob: Blob) => Promise<T>,
  failureLog?: string,
): Prepared<T> {
  const [prepared, setPrepared] = useState<Prepared<T>>({ state: 'loading' })
  const begin = useEffectEvent(prepare)
  useEffect(() => {
    let isCurrent = true
    begin(blob).then(
      (content) => isCurrent && setPrepared({ state: 'ready', content }),
      (failure: unknown) => {
        if (!isCurrent) return
        if (failureLog) appLogger.error(`[FileMessage] ${failureLog}`, { error: failureText(failure) })
        setPrepared({ state: 'error' })
      },
    )
    return () => {
      isCurrent = false
    }
  }, [blob, failureLog])
  return prepared
}
