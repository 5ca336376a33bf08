import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { SCHEDULE_TASKS, ScheduleTasksApi, type ScheduleTaskRun } from '@/services/ScheduleTasksApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Spinner } from '@/ui/page/Spinner'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { runStatusLook } from './scheduleTables'

export interface ChosenRuns {
  /** Id of the task. */
  id: string
  title: string
  /** This run is shown first, and in full. */
  runId?: string
}

interface ScheduledTaskRunsSheetProps {
  task?: ChosenRuns
  onClose: () => void
}

/** The runs of a scheduled task. */
export const ScheduledTaskRunsSheet = ({ task, onClose }: ScheduledTaskRunsSheetProps) => (
  <BottomSheet open={!!task} onClose={onClose} title="执行记录" subtitle={task?.title}>
    {task && <Runs key={task.id} {...task} />}
  </BottomSheet>
)

function Runs({ id, runId }: ChosenRuns) {
  const { data, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery<ScheduleTaskRun[]>({
    key: [SCHEDULE_TASKS, 'runs', { id }],
    schema: 1,
    fetcher: () => ScheduleTasksApi.getRuns(id),
  })
  if (!data && (isInitialLoading || isRefreshing)) return <Spinner className="mx-auto my-10 size-6" />
  if (!data)
    return (
      <div className="grid justify-items-center gap-3 py-10 text-sm text-muted-foreground">
        加载执行记录失败
        <Button variant="outline" size="sm" onClick={() => void refresh({ force: true })}>
          重试
        </Button>
      </div>
    )
  if (!data.length) return <p className="py-10 text-center text-sm text-muted-foreground">暂无执行记录</p>
  const isChosen = (run: ScheduleTaskRun) => run.id === runId
  const runs = [...data.filter(isChosen), ...data.filter((run) => !isChosen(run))]
  return (
    <ul aria-label="执行记录" className="divide-y divide-border">
      {runs.map((run) => (
        <Run key={run.id} run={run} isExpanded={isChosen(run)} />
      ))}
    </ul>
  )
}

function Run({
  run: { status, createdAt, content, error },
  isExpanded,
}: {
  run: ScheduleTaskRun
  isExpanded: boolean
}) {
  const { label, tone } = runStatusLook(status)
  return (
    <li className="grid gap-1 py-3 text-sm">
      <p className="flex items-center justify-between gap-2 text-xs text-muted-foreground tabular-nums">
        <time dateTime={createdAt}>{new Date(createdAt).toLocaleString('zh-CN', { hour12: false })}</time>
        <StatusBadge tone={tone}>{label}</StatusBadge>
      </p>
      {content && (
        <p className={cn('wrap-anywhere whitespace-pre-line', !isExpanded && 'line-clamp-3')}>
          {markdownToPlainText(content, { keepsNumbers: true }).replace(/\n+/g, '\n')}
        </p>
      )}
      {error && <p className={cn('wrap-anywhere text-destructive', !isExpanded && 'line-clamp-2')}>{error}</p>}
    </li>
  )
}
