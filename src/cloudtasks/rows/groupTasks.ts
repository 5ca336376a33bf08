export interface GroupedTask {
  status: string
  pinned?: boolean
  /** An ISO time. */
  createdAt: string
  /** The task has ended since the user last opened it. */
  unviewed?: boolean
}

export interface TaskGroup<Task> {
  key: string
  label: string
  items: Task[]
}

const GROUPS = [
  ['pinned', '已置顶'],
  ['waiting_confirm', '待确认'],
  ['running', '运行中'],
  ['unviewed', '待查看'],
  ['done', '已完成'],
  ['failed', '失败/已取消'],
  ['skipped', '已跳过'],
  ['other', '其他'],
] as const
type GroupKey = (typeof GROUPS)[number][0]

const GROUP_OF: Readonly<Partial<Record<string, GroupKey>>> = {
  waiting_question: 'waiting_confirm',
  paused: 'waiting_confirm',
  queued: 'running',
  claimed: 'running',
  running: 'running',
  waiting_input: 'running',
  done: 'done',
  failed: 'failed',
  canceled: 'failed',
  skipped: 'skipped',
}

function groupOf({ status, pinned, unviewed }: GroupedTask): GroupKey {
  if (pinned) return 'pinned'
  if (unviewed && (status === 'done' || status === 'failed')) return 'unviewed'
  return GROUP_OF[status] ?? 'other'
}

const timeOf = ({ createdAt }: GroupedTask): number => Date.parse(createdAt) || 0

/** Groups tasks by status, the newest of each group first. Empty groups are left out. */
export function groupTasks<Task extends GroupedTask>(tasks: readonly Task[]): TaskGroup<Task>[] {
  const sorted = [...tasks].sort((a, b) => timeOf(b) - timeOf(a))
  return GROUPS.map(([key, label]) => ({ key, label, items: sorted.filter((task) => groupOf(task) === key) })).filter(
    ({ items }) => items.length,
  )
}

const isWaiting = ({ status, pinned }: GroupedTask): boolean =>
  !pinned && ['waiting_input', 'waiting_question', 'paused'].includes(status)

/**
 * `head` contains the tasks that wait for the user, are pinned, are running or have an unread result. `history`
 * contains all others.
 */
export function sortInbox<Task extends GroupedTask>(tasks: readonly Task[]) {
  const waiting = tasks.filter(isWaiting)
  const groups = groupTasks(tasks.filter((task) => !isWaiting(task)))
  const isPresent = ({ key }: TaskGroup<Task>) => ['pinned', 'running', 'unviewed'].includes(key)
  const head = groups.filter(isPresent)
  return {
    head: waiting.length ? [{ key: 'waiting_confirm', label: '待你处理', items: waiting }, ...head] : head,
    history: groups.filter((group) => !isPresent(group)),
  }
}
