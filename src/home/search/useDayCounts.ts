import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { SearchApi } from '@/services/SearchApi'

/** The number of the user's records for each day; empty until it is loaded. */
export function useDayCounts(): Record<string, number> {
  const [counts, setCounts] = useState<Record<string, number>>({})
  useEffect(() => {
    SearchApi.getHeatmap().then(
      ({ heatmap }) => setCounts(heatmap),
      (error: unknown) => appLogger.warnUnlessTransient('[Search] Failed to load heatmap data', error),
    )
  }, [])
  return counts
}
