import type { JobCounts } from '@/services/RemoteJobsApi'

interface TaskTab {
  id: string
  label: string
  /** If missing, the tab shows tasks of every status. */
  statuses?: readonly string[]
}

export const TASK_TABS = [
  { id: 'all', label: '全部' },
  { id: 'quick', label: '快捷' },
  { id: 'running', label: '运行中', statuses: ['queued', 'claimed', 'running', 'waiting_input'] },
  { id: 'waiting_confirm', label: '待确认', statuses: ['waiting_question', 'paused'] },
  { id: 'unviewed', label: '待查看', statuses: ['done', 'failed'] },
  { id: 'done', label: '已完成', statuses: ['done'] },
  { id: 'failed', label: '失败', statuses: ['failed', 'canceled'] },
] as const satisfies readonly TaskTab[]

export type TaskTabId = (typeof TASK_TABS)[number]['id']

export const statusesOf = (tab: TaskTabId): readonly string[] | undefined =>
  (TASK_TABS.find(({ id }) => id === tab) as TaskTab | undefined)?.statuses

/** Reads the tab and the search word from the URL. */
export function readTaskAddress(search: string): { tab: TaskTabId; keyword: string } {
  const query = new URLSearchParams(search)
  const tab = TASK_TABS.find(({ id }) => id === query.get('tab'))?.id ?? 'all'
  return { tab, keyword: query.get('q')?.trim() ?? '' }
}

export function taskAddress(search: string, tab: TaskTabId, keyword: string): string {
  const query = new URLSearchParams(search)
  query.delete('tab')
  query.delete('q')
  if (tab !== 'all') query.set('tab', tab)
  if (keyword) query.set('q', keyword)
  const text = query.toString()
  return text && `?${text}`
}

interface Counted {
  counts?: JobCounts | null
  unviewed?: number
  quick: number
}

/** How many tasks the tab contains; `undefined` while that is unknown. */
export function countOfTab(tab: TaskTabId, { counts, unviewed, quick }: Counted): number | undefined {
  if (tab === 'quick') return quick
  if (tab === 'unviewed') return unviewed
  if (!counts) return undefined
  const statuses = statusesOf(tab)
  return statuses ? statuses.reduce((sum, status) => sum + (counts.byStatus[status] ?? 0), 0) : counts.total
}
