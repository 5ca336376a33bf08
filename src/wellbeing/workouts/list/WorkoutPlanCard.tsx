import { CalendarPlus, Ellipsis, LoaderCircle, Pencil, Play, Share2, Trash2 } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import type { WorkoutPlan } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { Surface } from '@/ui/overlays/Surface'
import { CourseCover } from '../CourseCover'
import { KindTag } from '../KindTag'
import { roughMinutes } from '../roughMinutes'
import { isMakingClips } from './useWorkoutList'

interface WorkoutPlanCardProps {
  plan: WorkoutPlan
  isAdding: boolean
  onAddToTodos: () => void
  onShare: () => void
  onDelete: () => void
}

export function WorkoutPlanCard({ plan, isAdding, onAddToTodos, onShare, onDelete }: WorkoutPlanCardProps) {
  const { id, title, category, description, coverUrl, steps, plannedSeconds, sessionCount = 0 } = plan
  const stepCount = plan.stepCount ?? steps?.length ?? 0
  const open = (page: string) => appRouter.push(`/workout/${page}?id=${encodeURIComponent(id)}`)
  return (
    <Surface className="@container grid grid-cols-1 content-start gap-3 rounded-card p-3">
      <div className="flex items-center gap-3">
        <CourseCover url={coverUrl} className="size-16" />
        <div className="min-w-0 grow">
          <h2 className="flex items-baseline gap-2 text-base">
            <span className="truncate font-semibold">{title}</span>
            {category && <KindTag className="@max-[16rem]:hidden">{category}</KindTag>}
          </h2>
          <p className="text-xs text-muted-foreground tabular-nums">
            {stepCount} 个动作 · {roughMinutes(plannedSeconds)}
            {sessionCount > 0 && ` · 已练 ${sessionCount} 次`}
          </p>
          {isMakingClips(plan) && (
            <p role="status" className="flex items-center gap-1.5 text-xs text-muted-foreground">
              <LoaderCircle size={12} className="animate-spin" aria-hidden />
              演示短片生成中…
            </p>
          )}
        </div>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label={`课程操作：${title}`}
              className="-mt-1 -mr-1 self-start text-muted-foreground"
            >
              <Ellipsis size={20} aria-hidden />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuItem onSelect={() => open('editor')}>
              <Pencil aria-hidden />
              编辑
            </DropdownMenuItem>
            <DropdownMenuItem disabled={isAdding} onSelect={onAddToTodos}>
              {isAdding ? <LoaderCircle aria-hidden className="animate-spin" /> : <CalendarPlus aria-hidden />}
              {isAdding ? '加入中…' : '加入待办'}
            </DropdownMenuItem>
            <DropdownMenuItem onSelect={onShare}>
              <Share2 aria-hidden />
              分享
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem variant="destructive" onSelect={onDelete}>
              <Trash2 aria-hidden />
              删除
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </div>
      <footer className="flex items-center gap-4">
        <p className="line-clamp-2 min-w-0 grow text-sm text-pretty wrap-anywhere break-keep">{description}</p>
        <Button variant="secondary" size="sm" onClick={() => open('play')}>
          <Play size={16} aria-hidden className="fill-current text-primary" />
          开始
        </Button>
      </footer>
    </Surface>
  )
}
