/*
 * Loads the growth measurements page by page and loads them again on focus, after changes or on a
 * retry. Each of these triggers only increases `repeats`, which restarts the effect and aborts the
 * request that is still running. A preview skips the requests and returns sample rows instead.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { messageOf } from '@/core/text/messageOf'
import { useRefreshAfterChanges } from '@/localdata/queryCache/useRefreshAfterChanges'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceSearchRecord } from '@/services/workspaceRecords'
import { GROWTH_DATASET_ID } from '../spec/specKinds'

/**
 * Limits the number of requests for one load. If a cursor is left after the last page, `limited`
 * becomes true.
 */
const MAX_PAGES = 8
const DAY_MS = 86_400_000

/**
 * The dates count back from now, so the samples never grow too old for the shorter periods. The
 * weight rises from 4.2 to 6.4 kg over the five rows.
 */
const exampleRows = (): WorkspaceSearchRecord[] =>
  [75, 56, 35, 14, 0].map((days, at) => {
    const taken = new Date(Date.now() - days * DAY_MS).toISOString()
    const values = { baby: '示例宝宝', weight: 4.2 + 0.55 * at, height: 52 + 2.5 * at, head: 35 + 1.25 * at }
    const id = `growth-example-${at}`
    return { id, datasetId: GROWTH_DATASET_ID, revision: 1, occurredAt: taken, updatedAt: taken, values }
  })

interface Loaded {
  rows?: WorkspaceSearchRecord[]
  /** True if there are older measurements that were not loaded. */
  limited: boolean
  error: string
}

async function loadRows(signal: AbortSignal): Promise<Loaded> {
  const rows: WorkspaceSearchRecord[] = []
  // Undefined asks for the first page, while null means that there are no more.
  let cursor: string | null | undefined
  for (let page = 0; page < MAX_PAGES && cursor !== null; page += 1) {
    const answer = await workspaceApi.searchRecords({ dataset: GROWTH_DATASET_ID, cursor }, signal)
    rows.push(...answer.items)
    cursor = answer.nextCursor
  }
  return { rows, limited: !!cursor, error: '' }
}

/** The measurements of all babies. In a preview these are sample data. */
export function useGrowthRows(preview: boolean, refreshKey: number) {
  const { canWork } = usePageActivity()
  // Created once per mount, so the dates and the array stay the same across renders.
  const [examples] = useState(exampleRows)
  const [loaded, setLoaded] = useState<Loaded>({ limited: false, error: '' })
  const [repeats, setRepeats] = useState(0)
  // Another device or tab may have changed the measurements.
  const repeat = () => setRepeats((count) => count + 1)
  const loadAgain = { active: !preview, onRefresh: repeat }
  useRefreshOnFocus(loadAgain)
  useRefreshAfterChanges(loadAgain)
  // If the page isn't shown, `useRefreshOnFocus` loads the rows when it is.
  const isShown = useEffectEvent(() => canWork)
  // `isShown` reads the latest `canWork` without making it a dependency, so a change of it alone
  // doesn't start or abort a request. A success replaces the whole state and so clears an earlier
  // error, whereas a failure keeps the rows that were loaded before.
  useEffect(() => {
    if (preview || !isShown()) return
    const request = new AbortController()
    loadRows(request.signal).then(
      (next) => !request.signal.aborted && setLoaded(next),
      (failure: unknown) => {
        if (!request.signal.aborted)
          setLoaded((before) => ({ ...before, error: messageOf(failure, '成长记录读取失败') }))
      },
    )
    return () => request.abort()
  }, [preview, refreshKey, repeats])
  const shown = preview ? { rows: examples, limited: false, error: '' } : loaded
  return { ...shown, retry: repeat }
}
