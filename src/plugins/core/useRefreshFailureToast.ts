import { useEffect } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

interface RefreshFailure {
  /** The name of the list in the log. */
  log: string
  /** The message for the user, who still sees the old list. */
  failed: string
}

/** Shows a toast if a list that is already visible can't be reloaded, but only once until a reload succeeds. */
export function useRefreshFailureToast(
  { data, error }: { data: unknown; error: Error | null },
  { log, failed }: RefreshFailure,
): void {
  const text = error && failureText(error)
  const isOutdated = !!error && data !== undefined
  useEffect(() => {
    if (text) appLogger.error(`[${log}] 加载列表失败`, { error: text })
  }, [log, text])
  useEffect(() => {
    if (isOutdated) toast.error(failed)
  }, [isOutdated, failed])
}
