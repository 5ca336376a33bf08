/*
 * Turns a project conversation into a row of the general task list. The texts, the status and the
 * time are derived from the conversation and its latest turn by the helpers in `turnTexts`. While
 * that turn is active, the detail area shows its current step and a progress bar; otherwise it
 * shows a summary, in red if the conversation has failed.
 */
import { clampTurnProgress, type ProjectConversation } from '@/services/projectTurns'
import { cn } from '@/ui/cn'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { TaskListRow } from '../../rows/TaskListRow'
import {
  conversationTitle,
  describeTurnStep,
  getConversationActivityAt,
  getConversationStatus,
  isTurnActive,
  summarizeConversation,
} from '../turnTexts'
import { ProjectAndTime } from './ProjectAndTime'

interface ProjectConversationRowProps {
  conversation: ProjectConversation
  /** Set in lists that show conversations of several projects. */
  projectName?: string
  onOpen: (conversation: ProjectConversation) => void
  onHold?: () => void
  /** Selected with the keyboard. */
  isActive?: boolean
}

export function ProjectConversationRow(props: ProjectConversationRowProps) {
  const { conversation, projectName, onOpen, onHold, isActive } = props
  const { id, title, latestTurn } = conversation
  const status = getConversationStatus(conversation)
  // A conversation without a turn counts as round 1. The suffix appears from round 2, so a
  // conversation with one turn has none.
  const round = latestTurn?.round ?? 1
  return (
    <TaskListRow
      id={id}
      status={status}
      title={conversationTitle(title, latestTurn)}
      titleSuffix={round > 1 && <span className="shrink-0 text-xs text-muted-foreground">第 {round} 轮</span>}
      meta={<ProjectAndTime name={projectName} at={getConversationActivityAt(conversation)} />}
      detail={
        latestTurn && isTurnActive(latestTurn.status) ? (
          <Progress step={describeTurnStep(latestTurn)} progress={clampTurnProgress(latestTurn.progress)} />
        ) : (
          <span className={cn('line-clamp-2', status === 'failed' ? 'text-destructive' : 'text-muted-foreground')}>
            {summarizeConversation(conversation)}
          </span>
        )
      }
      isActive={isActive}
      onOpen={() => onOpen(conversation)}
      onHold={onHold}
    />
  )
}

/**
 * Expects a `progress` that is already clamped. At 0 the text is the step alone, at 40 it ends in
 * " · 40%"; the bar is there in both cases.
 */
const Progress = ({ step, progress }: { step: string; progress: number }) => (
  <>
    <span className="block truncate tabular-nums">{progress > 0 ? `${step} · ${progress}%` : step}</span>
    <ProgressBar value={progress} ariaLabel="本轮进度" className="mt-1.5 h-1" />
  </>
)
