import { useState } from 'react'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { GROWTH_DATASET_ID } from '../spec/specKinds'

const MAX_PAGES = 8
const DAY_MS = 86_400_000

const exampleRows = (): WorkspaceSearchRecord[] =>
  [75, 56, 35, 14, 0].map((days, at) => {
    const taken = new Date(Date.now() - days * DAY_MS).toISOString()
    const values = { baby: '示例宝宝', weight: 4.2 + 0.55 * at, height: 52 + 2.5 * at, head: 35 + 1.25 * at }
    const id = `growth-example-${at}`
    return { id, datasetId: GROWTH_DATASET_ID, revision: 1, occurredAt: taken, updatedAt: taken, values }
  })

async function loadRows() {
  const rows: WorkspaceSearchRecord[] = []
  let cursor: string | null | undefined
  for (let page = 0; page < MAX_PAGES && cursor !== null; page += 1) {
    const answer = await workspaceApi.searchRecords({ dataset: GROWTH_DATASET_ID, cursor })
    rows.push(...answer.items)
    cursor = answer.nextCursor
  }
  // `limited` is true if there are older measurements that were not loaded.
  return { rows, limited: !!cursor }
}

/** The measurements of all babies. In a preview these are sample data. */
export function useGrowthRows(preview: boolean) {
  const [examples] = useState(exampleRows)
  const { data, error, refresh } = useLocalFirstQuery({
    key: ['workspace', 'growth'],
    fetcher: loadRows,
    enabled: !preview,
    policy: { takesManyRequests: true },
  })
  return {
    rows: preview ? examples : data?.rows,
    limited: !preview && !!data?.limited,
    error: error && !data ? messageOf(error, '成长记录读取失败') : '',
    retry: () => void refresh(),
  }
}
