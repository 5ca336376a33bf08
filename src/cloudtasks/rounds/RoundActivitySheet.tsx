import { CircleAlert, Lightbulb, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { formatClockTimeWithSeconds } from '@/core/text/dateTexts'
import type { JobActivity, JobActivityItem } from '@/services/RemoteJobsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { selectKeyActivityItems, toolCategoryOf, TOOLS } from './roundTexts'

interface RoundActivitySheetProps extends CourseProps {
  open: boolean
  onClose: () => void
  subtitle: string
}

/** The steps of a round: the important ones, or all of them. */
export const RoundActivitySheet = ({ open, onClose, subtitle, ...course }: RoundActivitySheetProps) => (
  <BottomSheet open={open} onClose={onClose} title="执行过程" subtitle={subtitle} ariaLabel="执行过程">
    <Course {...course} />
  </BottomSheet>
)

interface CourseProps {
  activity?: JobActivity | null
  isRunning: boolean
  isLoading: boolean
  hasFailed: boolean
  onRetry: () => void
}

const NOTE = 'flex items-center justify-center gap-2 py-8 text-sm text-muted-foreground'

function Course({ activity, isRunning, isLoading, hasFailed, onRetry }: CourseProps) {
  const [showsAll, setShowsAll] = useState(false)
  const { items = [], truncated = 0 } = activity ?? {}
  const key = selectKeyActivityItems(items)
  if (!items.length && isLoading)
    return (
      <p role="status" className={NOTE}>
        <LoaderCircle size={16} className="animate-spin" aria-hidden />
        正在加载执行明细…
      </p>
    )
  if (!items.length && hasFailed)
    return (
      <div className={NOTE}>
        <Button variant="secondary" size="sm" onClick={onRetry}>
          明细加载失败 · 点击重试
        </Button>
      </div>
    )
  if (!items.length) return <p className={NOTE}>{isRunning ? '正在准备执行明细…' : '本轮没有可展示的执行明细'}</p>
  return (
    <>
      {showsAll && truncated > 0 && <p className="pb-2 text-xs text-muted-foreground">已省略 {truncated} 条更早记录</p>}
      <ol>
        {(showsAll ? items : key.items).map((item) => (
          <JobActivityItemRow key={items.indexOf(item)} item={item} />
        ))}
      </ol>
      {key.hidden > 0 && (
        <div className="grid border-t border-border pt-2">
          <Button variant="ghost" className="font-normal text-muted-foreground" onClick={() => setShowsAll(!showsAll)}>
            {showsAll ? '只看关键节点' : `已折叠 ${key.hidden} 个中间步骤 · 查看全部`}
          </Button>
        </div>
      )}
    </>
  )
}

export function JobActivityItemRow({ item: { kind, tool, status, ts, text, detail } }: { item: JobActivityItem }) {
  const isThought = kind === 'think'
  const hasFailed = status === 'error'
  const isRunning = status === 'running'
  const Icon = isRunning
    ? LoaderCircle
    : hasFailed
      ? CircleAlert
      : isThought
        ? Lightbulb
        : TOOLS[toolCategoryOf(tool)].icon
  return (
    <li className="group relative flex gap-3 pb-4">
      <span aria-hidden className="absolute top-9 bottom-1 left-3.5 w-px bg-border group-last:hidden" />
      <span
        className={cn(
          'grid size-7 shrink-0 place-items-center rounded-full',
          hasFailed
            ? 'bg-destructive-soft text-destructive'
            : isRunning
              ? 'bg-primary-soft text-primary'
              : 'bg-fill text-muted-foreground',
        )}
      >
        <Icon size={16} aria-hidden className={cn(isRunning && 'animate-spin')} />
      </span>
      <div className="min-w-0 flex-1 pt-0.5">
        <p className="flex items-baseline gap-3 text-sm">
          <span
            className={cn(
              'min-w-0 flex-1 wrap-anywhere',
              hasFailed ? 'text-destructive' : isThought && 'text-muted-foreground',
            )}
          >
            {text}
          </span>
          {ts && (
            <time dateTime={ts} className="shrink-0 text-xs text-muted-foreground tabular-nums">
              {formatClockTimeWithSeconds(ts)}
            </time>
          )}
        </p>
        {detail && (
          <p
            className={cn(
              'pt-0.5 wrap-anywhere whitespace-pre-wrap',
              isThought ? 'text-sm' : 'line-clamp-2 text-xs text-muted-foreground',
            )}
          >
            {detail}
          </p>
        )}
      </div>
    </li>
  )
}
