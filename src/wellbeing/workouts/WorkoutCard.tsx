/*
 * Draws a workout plan as a card in the chat, with its cover, title, number of steps and planned
 * time. It keeps no state: the content comes from the card data, and the two buttons only navigate
 * to the player or the editor with the plan's id. While media is pending, a status line is shown
 * as well.
 */
import { LoaderCircle, Pencil, Play } from 'lucide-react'
import { CARD_STACK, CardActions, CardButton } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { appRouter } from '@/core/navigation/appRouter'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { CourseCover } from './CourseCover'
import { formatPlannedTime } from './formatPlannedTime'

/**
 * The data of the card. Category and cover may be missing: the badge is then left out, and the
 * cover falls back to an icon.
 */
interface WorkoutPlan {
  id: string
  title: string
  category?: string
  stepCount: number
  plannedSeconds: number
  coverUrl?: string | null
  mediaJobPending?: boolean
}

/** A chat card for a workout that the assistant has created. */
export function WorkoutCard({ card, inChat }: ChatCardProps<WorkoutPlan>) {
  const { id, title, category, stepCount, plannedSeconds, coverUrl, mediaJobPending } = card
  // The id is encoded, so that characters such as & or # can't cut the query short.
  const open = (page: string) => appRouter.push(`/workout/${page}?id=${encodeURIComponent(id)}`)
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <div className="flex items-center gap-3">
        <CourseCover url={coverUrl} className="size-14" />
        <div className="min-w-0 flex-1">
          <h3 className="flex items-center gap-1.5 font-semibold">
            <span className="truncate">{title}</span>
            {category && <StatusBadge>{category}</StatusBadge>}
          </h3>
          <p className="mt-1 flex items-center gap-1 text-xs text-muted-foreground tabular-nums">
            <VelmorineWorkout size={16} tone="mono" aria-hidden />
            {stepCount} 个动作 · 约 {formatPlannedTime(plannedSeconds)}
          </p>
        </div>
      </div>
      {mediaJobPending && (
        <p role="status" className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <LoaderCircle size={14} className="animate-spin" aria-hidden />
          演示短片生成中，稍后自动更新
        </p>
      )}
      <CardActions>
        <CardButton icon={Play} onClick={() => open('play')}>
          开始跟练
        </CardButton>
        <CardButton icon={Pencil} variant="outline" onClick={() => open('editor')}>
          编辑
        </CardButton>
      </CardActions>
    </MessageCardShell>
  )
}
