import { isJobUnviewed } from '@/services/jobSeen'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, JOB_STATUS_LABELS, type JobStatus } from '@/services/remoteJobStatus'
import { timeOf } from './timeOf'
import { toPlainPreview } from './toPlainPreview'

export interface SidebarTaskItem {
  id: string
  title: string
  status: JobStatus
  statusLabel: string
  /** The task is running or waits for the user. */
  needsAction: boolean
  /** The task has ended since the user last opened it. */
  unviewed: boolean
  preview: string
  activeAt: string
  path: string
}

const SHOWN = 3

const activityTime = ({ updatedAt, completedAt, createdAt }: RemoteJob): string => updatedAt || completedAt || createdAt

/** The tasks that changed last. */
export const toTaskItems = (jobs: readonly RemoteJob[]): SidebarTaskItem[] =>
  [...jobs]
    .sort((a, b) => timeOf(activityTime(b)) - timeOf(activityTime(a)) || (a.id < b.id ? 1 : -1))
    .slice(0, SHOWN)
    .map(toTaskItem)

function toTaskItem(job: RemoteJob): SidebarTaskItem {
  const { id, title, status } = job
  const statusLabel = JOB_STATUS_LABELS[status] ?? status
  const needsAction = ActiveJobStatuses.includes(status) || status === 'paused'
  const unviewed = isJobUnviewed(job)
  return {
    id,
    title: title || '未命名任务',
    status,
    statusLabel,
    needsAction,
    unviewed,
    preview: previewOf(job, { statusLabel, needsAction, unviewed }),
    activeAt: activityTime(job),
    path: `/tasks/detail?id=${encodeURIComponent(id)}`,
  }
}

function previewOf(
  { status, error, currentStep }: RemoteJob,
  { statusLabel, needsAction, unviewed }: Pick<SidebarTaskItem, 'statusLabel' | 'needsAction' | 'unviewed'>,
): string {
  if (unviewed && status === 'failed') return toPlainPreview(error) || '任务执行失败，点进查看详情'
  if (unviewed) return '跑完了，点进查看结果与产物'
  if (needsAction) return toPlainPreview(currentStep) || `${statusLabel}，点进查看进度`
  return `${statusLabel}，点进查看详情`
}
