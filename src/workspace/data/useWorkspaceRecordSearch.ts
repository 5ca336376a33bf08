import { useState } from 'react'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecordQuery, WorkspaceSearchSummary } from '@/services/workspaceRecords'
import { searchSamples } from './searchSamples'
import type { WorkspaceViewData } from './viewData'

/** Searches the records of the whole workspace. Those of a template or preview are searched on this device. */
export function useWorkspaceRecordSearch(view: WorkspaceViewData, query: WorkspaceRecordQuery) {
  const { data, error, refresh } = useLocalFirstQuery({
    key: ['workspace', 'search', query],
    fetcher: () => workspaceApi.searchRecords(query),
    enabled: !view.samples,
  })
  // The totals of all pages. They stay visible while another page is loading.
  const rangeKey = JSON.stringify({ ...query, cursor: undefined })
  const [totals, setTotals] = useState<{ rangeKey: string; summary: WorkspaceSearchSummary[] }>()
  if (data && data.summary !== totals?.summary) setTotals({ rangeKey, summary: data.summary })

  const result = view.samples ? searchSamples(view, query) : data
  return {
    result,
    summary: result?.summary ?? (totals?.rangeKey === rangeKey ? totals.summary : undefined),
    error: error && !data ? messageOf(error, '记录读取失败') : '',
    reload: () => void refresh(),
  }
}
