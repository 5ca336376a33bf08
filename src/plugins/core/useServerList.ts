import { useEffect } from 'react'
import { toast } from 'sonner'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'

interface ServerList<T> {
  /** Says in the log whose list it is. */
  log: string
  /** The namespace of `recordsChanged`. */
  name: string
  fetcher: () => Promise<T>
  /** Said when a list that stands could not be asked for again. */
  failed: string
  /** False for what has no business on the device's disk. */
  persistent?: boolean
}

/**
 * What only the server can tell. It is asked anew at each opening and each return, since another window or the chat
 * may have changed it; meanwhile the last answer stands.
 */
export function useServerList<T>({ log, name, fetcher, failed, persistent }: ServerList<T>) {
  const query = useLocalFirstQuery({ key: [name, 'list'], schema: 1, fetcher, policy: { ttlMs: 0, persistent } })
  useRefreshOnFocus({ active: true, onRefresh: query.refresh })
  const { error } = query
  const hasList = query.data !== undefined
  useEffect(() => {
    if (!error) return
    appLogger.error(`[${log}] 加载列表失败`, { error: failureText(error) })
    if (hasList) toast.error(failed)
  }, [error, hasList, log, failed])
  return query
}
