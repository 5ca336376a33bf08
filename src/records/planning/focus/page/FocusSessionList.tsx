import { Cherry, Coffee, Hourglass, Timer } from 'lucide-react'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { twoDigits } from '@/core/text/twoDigits'
import { cn } from '@/ui/cn'

/** A focus session that has ended, as the server lists it. */
export interface ListedSession {
  id: string
  clientId?: string
  mode: string
  status: string
  plannedSeconds: number
  actualSeconds: number
  startedAt: string
  todo?: { title?: string | null } | null
}

const MODES: Partial<Record<string, { label: string; Icon: typeof Timer }>> = {
  pomodoro: { label: '番茄', Icon: Cherry },
  rest: { label: '休息', Icon: Coffee },
  stopwatch: { label: '正计时', Icon: Hourglass },
}
const FREE = { label: '自由', Icon: Timer }

export const FocusSessionList = ({ sessions }: { sessions: readonly ListedSession[] }) => (
  <ul className="overflow-hidden rounded-card bg-fill">
    {sessions.map((session) => (
      <SessionRow key={session.id} session={session} />
    ))}
  </ul>
)

function SessionRow({ session }: { session: ListedSession }) {
  const { mode, status, startedAt, todo } = session
  const { label, Icon } = MODES[mode] ?? FREE
  const seconds = session.actualSeconds || session.plannedSeconds
  return (
    <li
      className={cn(
        'relative flex min-h-touch items-center gap-3 px-4 py-2.5 text-sm tabular-nums',
        'before:absolute before:inset-x-4 before:top-0 before:h-px before:bg-fill-hover first:before:hidden',
        mode === 'rest' && 'text-muted-foreground',
      )}
    >
      <Icon size={18} aria-hidden className="shrink-0 text-muted-foreground" />
      <span className="min-w-0 grow">
        {todo?.title && <span className="block truncate font-semibold">{todo.title}</span>}
        <span className="flex gap-2">
          {label}
          <span>{`${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`}</span>
          <span className="text-muted-foreground">{status === 'completed' ? '已完成' : '已中断'}</span>
        </span>
      </span>
      <time dateTime={startedAt} className="shrink-0 text-xs text-muted-foreground">
        {formatMonthDayTime(startedAt)}
      </time>
    </li>
  )
}
