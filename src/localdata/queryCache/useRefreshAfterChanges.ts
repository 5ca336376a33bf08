import { useEffect, useEffectEvent } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { subscribeAnyChange } from './recordsChanged'

interface RefreshOptions {
  active: boolean
  /** Changes of this namespace are ignored, because the cached query already follows them. */
  namespace?: string
  onRefresh: () => unknown
}

/**
 * Calls `onRefresh` after other records were changed, if the user sees the component. Most data depend on several kinds
 * of records: a star, for example, lists diaries, and a goal lists todos. So no query has to name what it depends on.
 */
export function useRefreshAfterChanges({ active, namespace, onRefresh }: RefreshOptions): void {
  const { canWork } = usePageActivity()
  const isActive = active && canWork
  const refresh = useEffectEvent(onRefresh)
  useEffect(() => {
    if (!isActive) return undefined
    return subscribeAnyChange((namespaces) => {
      if (!namespace || !namespaces.includes(namespace)) refresh()
    })
  }, [isActive, namespace])
}
