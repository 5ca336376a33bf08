export type JobStatus =
  | 'queued'
  | 'claimed'
  | 'running'
  | 'waiting_input'
  | 'waiting_question'
  | 'paused'
  | 'done'
  | 'failed'
  | 'canceled'

export const JOB_STATUS_LABELS: Record<JobStatus, string> = {
  queued: '排队中',
  claimed: '已分配',
  running: '执行中',
  waiting_input: '等待登录',
  waiting_question: '待确认',
  paused: '待确认继续',
  done: '已完成',
  failed: '失败',
  canceled: '已取消',
}

/** Tasks that wait for a computer, are running or wait for the user. Paused ones are not included. */
export const ActiveJobStatuses: readonly JobStatus[] = [
  'queued',
  'claimed',
  'running',
  'waiting_input',
  'waiting_question',
]

/** Whether a task can be resumed: it was paused, or it has failed because it reached its limit of time or tokens. */
export const isJobResumable = ({ status, error }: { status: JobStatus; error?: string | null }): boolean =>
  status === 'paused' || (status === 'failed' && /执行超时|token 超出上限/.test(error ?? ''))
