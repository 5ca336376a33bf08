import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { messageOf } from '@/core/text/messageOf'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecordQuery, WorkspaceSearchResult, WorkspaceSearchSummary } from '@/services/workspaceRecords'
import { searchSamples } from './searchSamples'
import type { WorkspaceViewData } from './viewData'

interface Found {
  /** The last finished search. If the current one differs from it, the records are still loading. */
  run?: string
  result?: { key: string; value: WorkspaceSearchResult }
  /** The totals of all pages. They are stored separately, so that they stay visible while another page is loading. */
  summary?: { key: string; value: WorkspaceSearchSummary[] }
  error: string
}

/** Searches the records of the whole workspace. Those of a template or preview are searched on this device. */
export function useWorkspaceRecordSearch(view: WorkspaceViewData, query: WorkspaceRecordQuery, refreshKey: number) {
  const { canWork } = usePageActivity()
  const isLocal = !!view.samples
  const [found, setFound] = useState<Found>({ error: '' })
  const [repeats, setRepeats] = useState(0)
  const key = JSON.stringify(query)
  const rangeKey = JSON.stringify({ ...query, cursor: undefined })
  const run = `${refreshKey} ${repeats} ${key}`

  const search = useEffectEvent(async (signal: AbortSignal) => {
    if (isLocal) return searchSamples(view, query)
    // If the page isn't shown, `useRefreshOnFocus` starts the search when it is.
    return canWork ? workspaceApi.searchRecords(query, signal) : undefined
  })
  const take = useEffectEvent((value: WorkspaceSearchResult) =>
    setFound({ run, result: { key, value }, summary: { key: rangeKey, value: value.summary }, error: '' }),
  )
  // Another device or tab may have changed the records.
  const [returns, setReturns] = useState(0)
  const searchAgain = { active: !isLocal, onRefresh: () => setReturns((count) => count + 1) }
  useRefreshOnFocus(searchAgain)
  useRefreshAfterChanges(searchAgain)
  useEffect(() => {
    const request = new AbortController()
    search(request.signal).then(
      (value) => value && !request.signal.aborted && take(value),
      (failure: unknown) => {
        if (!request.signal.aborted)
          setFound((before) => ({ ...before, run, error: messageOf(failure, '记录读取失败') }))
      },
    )
    return () => request.abort()
  }, [isLocal, run, returns])

  return {
    result: found.result?.key === key ? found.result.value : undefined,
    summary: found.summary?.key === rangeKey ? found.summary.value : undefined,
    error: found.run === run ? found.error : '',
    loading: (isLocal || canWork) && found.run !== run,
    reload: () => setRepeats(repeats + 1),
  }
}
