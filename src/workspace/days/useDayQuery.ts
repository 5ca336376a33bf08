import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { daysRange } from '../data/dayRange'
import { useWorkspaceRecordSearch } from '../data/useWorkspaceRecordSearch'
import type { WorkspaceViewData } from '../data/viewData'

interface Shown {
  /** An empty string means today, so that the view moves on to the new day at midnight. */
  day: string
  weekly: boolean
  baby: string
  cursors: string[]
}

/** The records of one day, or of the seven days up to it, in pages. */
export function useDayQuery(data: WorkspaceViewData) {
  const today = useToday()
  const [shown, setShown] = useState<Shown>({ day: '', weekly: false, baby: '', cursors: [] })
  const { weekly, baby, cursors } = shown
  const day = shown.day || today
  const query = { ...daysRange(day, weekly ? 7 : 1), baby: baby || undefined, cursor: cursors.at(-1) }
  const search = useWorkspaceRecordSearch(data, query)
  /** A changed filter starts again at the first page. */
  const show = (change: Partial<Shown>) => setShown({ ...shown, cursors: [], ...change })
  // If the only record on this page was deleted, shows the page before.
  if (cursors.length && search.result && !search.result.items.length) show({ cursors: cursors.slice(0, -1) })
  return {
    today,
    day,
    weekly,
    baby,
    summary: search.summary,
    items: search.result?.items,
    setDay: (next: string) => show({ day: next === today ? '' : next }),
    setWeekly: (next: boolean) => show({ weekly: next }),
    setBaby: (next: string) => show({ baby: next }),
    timeline: {
      weekly,
      items: search.result?.items,
      error: search.error,
      page: cursors.length + 1,
      next: search.result?.nextCursor,
      onReload: search.reload,
      onPrevious: () => show({ cursors: cursors.slice(0, -1) }),
      onNext: (cursor: string) => show({ cursors: [...cursors, cursor] }),
    },
  }
}

export type DayQuery = ReturnType<typeof useDayQuery>
