import { useState } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SearchApi } from '@/services/SearchApi'
import type { DayCounts } from '@/ui/heatmap/heatmapScale'

const NO_RECORDS: DayCounts = {}

/** The number of records on each day. While disabled, it keeps its last result. */
export function useActivityHeatmap({ enabled, userId }: { enabled: boolean; userId?: string }) {
  const {
    data = NO_RECORDS,
    isInitialLoading,
    error,
  } = useLocalFirstQuery<DayCounts>({
    key: ['profile', 'activity-heatmap', { userId }],
    schema: 1,
    fetcher: async () => (await SearchApi.getHeatmap()).heatmap,
    enabled,
  })
  // Counts as loading until the first response. Otherwise the card would first say that there are no records.
  const [last, setLast] = useState({ heatmapData: NO_RECORDS, heatmapLoading: !!userId, hasFailed: false })
  const hasFailed = data === NO_RECORDS && !!error
  if (
    enabled &&
    (last.heatmapData !== data || last.heatmapLoading !== isInitialLoading || last.hasFailed !== hasFailed)
  )
    setLast({ heatmapData: data, heatmapLoading: isInitialLoading, hasFailed })
  return last
}
