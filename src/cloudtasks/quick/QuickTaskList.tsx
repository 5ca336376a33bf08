import { Pencil, Zap } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { taskHref } from '../taskHref'
import type { QuickTask } from './quickTasks'

interface QuickTaskListProps {
  tasks: readonly QuickTask[]
  onEdit: (task: QuickTask) => void
}

/** The user's quick tasks. A tap opens the cloud task and sends it the saved request. */
export const QuickTaskList = ({ tasks, onEdit }: QuickTaskListProps) =>
  tasks.length ? (
    <div className="grid grid-cols-1 gap-stack md:grid-cols-2">
      {tasks.map((task) => (
        <Surface key={task.id} className="relative rounded-card transition-colors hover:border-input">
          <button
            type="button"
            aria-label={`执行快捷任务：${task.title}`}
            onClick={() => appRouter.push(`${taskHref(task.rootJobId)}&quickTask=${encodeURIComponent(task.id)}`)}
            className="ui-pressable grid w-full gap-1.5 rounded-card p-card text-left"
          >
            <span className="flex min-w-0 items-center gap-2 pr-9 font-semibold">
              <Zap size={16} aria-hidden className="shrink-0 text-primary" />
              <span className="truncate">{task.title}</span>
            </span>
            <span className="line-clamp-2 text-sm text-muted-foreground">{task.prompt}</span>
            <span className="mt-1 inline-flex h-6.5 items-center justify-self-start rounded-full bg-fill px-2.5 text-xs">
              点击立即执行
            </span>
          </button>
          <HeaderIconButton
            ariaLabel={`编辑快捷任务：${task.title}`}
            onClick={() => onEdit(task)}
            className="absolute top-2 right-2 text-muted-foreground"
          >
            <Pencil className="size-4!" />
          </HeaderIconButton>
        </Surface>
      ))}
    </div>
  ) : (
    <EmptyState icon={VelmorineTask} title="还没有快捷任务" hint="长按一个任务，选「设为快捷任务」" />
  )
