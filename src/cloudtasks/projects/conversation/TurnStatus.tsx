import { LoaderCircle } from 'lucide-react'
import { useElapsedText } from '@/chat/cards/useElapsedText'
import type { ProjectTurn } from '@/services/projectTurns'
import { describeActivityPhase } from '../turnTexts'

interface TurnStatusProps {
  turn: ProjectTurn
  /** `undefined` until it is known. */
  isCloudPcOn?: boolean
}

/** Shown above the composer while a turn is queued or running. */
export function TurnStatus({ turn, isCloudPcOn }: TurnStatusProps) {
  const { status, startedAt, createdAt, activity } = turn
  const elapsed = useElapsedText({ start: startedAt || createdAt, running: true })
  const preparation = isCloudPcOn ? '排队中' : '云电脑准备中'
  return (
    <p className="flex h-9 items-center gap-2 text-sm">
      <LoaderCircle size={16} aria-hidden className="shrink-0 animate-spin text-primary" />
      <span role="status" className="truncate">
        {status === 'queued' ? preparation : describeActivityPhase(activity)}
      </span>
      {elapsed && <span className="shrink-0 text-xs text-muted-foreground tabular-nums">已用时 {elapsed}</span>}
    </p>
  )
}
