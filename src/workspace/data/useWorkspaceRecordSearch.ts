import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { messageOf } from '@/core/text/messageOf'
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
  const { visible, canWork } = usePageActivity()
  const isLocal = !!view.samples
  const isActive = isLocal ? visible : canWork
  const [found, setFound] = useState<Found>({ error: '' })
  const [repeats, setRepeats] = useState(0)
  const key = JSON.stringify(query)
  const rangeKey = JSON.stringify({ ...query, cursor: undefined })
  const run = `${refreshKey} ${repeats} ${key}`

  const search = useEffectEvent(async (signal: AbortSignal) =>
    isLocal ? searchSamples(view, query) : workspaceApi.searchRecords(query, signal),
  )
  const take = useEffectEvent((value: WorkspaceSearchResult) =>
    setFound({ run, result: { key, value }, summary: { key: rangeKey, value: value.summary }, error: '' }),
  )
  useEffect(() => {
    if (!isActive) return
    let request: AbortController | undefined
    const load = () => {
      request?.abort()
      const { signal } = (request = new AbortController())
      search(signal).then(
        (value) => !signal.aborted && take(value),
        (failure: unknown) => {
          if (!signal.aborted) setFound((before) => ({ ...before, run, error: messageOf(failure, '记录读取失败') }))
        },
      )
    }
    load()
    // Another device may have changed the records.
    window.addEventListener('focus', load)
    return () => {
      window.removeEventListener('focus', load)
      request?.abort()
    }
  }, [isActive, isLocal, run])

  return {
    result: found.result?.key === key ? found.result.value : undefined,
    summary: found.summary?.key === rangeKey ? found.summary.value : undefined,
    error: found.run === run ? found.error : '',
    loading: isActive && found.run !== run,
    reload: () => setRepeats(repeats + 1),
  }
}
