import { useEffect } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

interface ToldFailure {
  /** Says in the log whose list it is. */
  log: string
  /** For the user, who still sees the last answer. */
  failed: string
}

/** Tells once that a list could not be asked for again, however often it is tried until it works. */
export function useToldFailure(
  { data, error }: { data: unknown; error: Error | null },
  { log, failed }: ToldFailure,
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
