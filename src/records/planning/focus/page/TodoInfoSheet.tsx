import { ChevronRight, Circle, CircleCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'wouter'
import { formatDateTime } from '@/core/text/dateTexts'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { timeTextOf } from '../../todos/data/timeText'

interface TodoInfoSheetProps {
  open: boolean
  onClose: () => void
  todo: Todo
  goal?: { id: string; title: string; description?: string | null }
  keyResult?: { text: string; completed: boolean }
}

/**
 * Most facts are left out when they have no value, but a missing goal gets a text of its own. The
 * `!!` before `estimatedSeconds` is needed because JSX would print a bare 0 on the sheet.
 */
export function TodoInfoSheet({ open, onClose, todo, goal, keyResult }: TodoInfoSheetProps) {
  const time = timeTextOf(todo)
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      title="待办信息"
      className="data-[sheet-presentation=bottom]:max-h-[60dvh]"
      contentClassName="grid content-start gap-3"
    >
      <Facts>
        {goal ? (
          <LinkRow href={`/goal-detail?id=${encodeURIComponent(goal.id)}`} onClick={onClose}>
            <small className={LABEL}>关联目标</small>
            <b className="block font-semibold">{goal.title}</b>
            {goal.description && <span className="line-clamp-2 font-serif">{goal.description}</span>}
          </LinkRow>
        ) : (
          <p className={cn(ROW, 'text-muted-foreground')}>暂无关联目标</p>
        )}
        {keyResult && (
          <div className={ROW}>
            <span className={cn('grow', keyResult.completed && 'text-muted-foreground')}>
              <small className={LABEL}>关键成果</small>
              <span className={cn(keyResult.completed && 'line-through')}>{keyResult.text}</span>
            </span>
            {keyResult.completed ? <CircleCheck size={18} aria-label="已完成" /> : <Circle size={18} aria-hidden />}
          </div>
        )}
      </Facts>
      <Facts>
        {time && <Fact label="起止时间">{time}</Fact>}
        <Fact label="创建日期">{formatDateTime(todo.createdAt).replaceAll('-', '/')}</Fact>
        {!!todo.estimatedSeconds && todo.estimatedSeconds > 0 && (
          <Fact label="预计时间">{hoursAndMinutes(todo.estimatedSeconds)}</Fact>
        )}
      </Facts>
      <Facts>
        <LinkRow href="/profile/ringtone" onClick={onClose}>
          全局提醒设置
          <small className={LABEL}>倒计时结束铃声和振动（默认值）</small>
        </LinkRow>
      </Facts>
    </BottomSheet>
  )
}

/**
 * The line between rows is the row's own `before` element at its top edge, hidden on the first row
 * of a group. So a row can be left out without leaving a stray line. The line is positioned
 * absolutely and needs `relative` here.
 */
const ROW =
  'relative flex min-h-touch w-full items-center gap-3 px-4 py-2.5 text-left text-sm before:absolute before:inset-x-4 before:top-0 before:h-px before:bg-fill-hover first:before:hidden'
const LABEL = 'block text-xs text-muted-foreground'

/**
 * `overflow-hidden` keeps the hover background of a row inside the group's rounded corners.
 */
const Facts = ({ children }: { children: ReactNode }) => (
  <div className="overflow-hidden rounded-card bg-fill tabular-nums">{children}</div>
)

const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={ROW}>
    <span className="grow">{label}</span>
    <span className="text-muted-foreground">{children}</span>
  </div>
)

/**
 * `min-w-0` lets a long title wrap inside the row instead of pushing the arrow out of it.
 */
const LinkRow = ({ href, onClick, children }: { href: string; onClick: () => void; children: ReactNode }) => (
  <Link href={href} onClick={onClick} className={cn(ROW, 'hover:bg-fill')}>
    <span className="min-w-0 grow wrap-anywhere">{children}</span>
    <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
  </Link>
)

/**
 * Rounds down to whole minutes: 5400 seconds give "1 小时 30 分钟", 3600 give "1 小时", and 45 give "0
 * 分钟".
 */
function hoursAndMinutes(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  // Zero hours are dropped by the filter. Zero minutes are dropped only if there are hours, so the
  // text is never empty.
  return [hours && `${hours} 小时`, (minutes || !hours) && `${minutes} 分钟`].filter(Boolean).join(' ')
}
