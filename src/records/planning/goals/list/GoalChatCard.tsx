import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { useUnsentChanges } from '@/chat/cards/useUnsentChanges'
import { useToday } from '@/core/activity/useToday'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { goalProgress, goalTime } from '../data/goalNumbers'
import { useOpenGoal } from '../data/useOpenGoal'
import { GoalCard } from './GoalCard'

const GOALS = { namespace: 'goals', withUnsentChanges: GoalsApi.withUnsentChanges }

/** A goal that the assistant has created or mentions. Any of its fields may be missing. */
export function GoalChatCard({ card: given, inChat }: ChatCardProps) {
  const card = useUnsentChanges(given, GOALS)
  const openGoal = useOpenGoal()
  const today = useToday()
  const goal = card as Partial<Goal>
  const { id, targetDate, daysLeft } = goal
  const keyResults = Array.isArray(goal.keyResults) ? goal.keyResults : []
  // The server's progress lacks the key results that were ticked offline.
  const progress = card.keyResults === given.keyResults ? goal.progress : undefined
  return (
    <GoalCard
      goal={{
        ...goal,
        id: id ?? '',
        title: goal.title || '目标',
        keyResults,
        progress: Math.round(goalProgress({ progress, keyResults })),
        daysLeft: targetDate ? goalTime(goal, today).daysLeft : daysLeft,
      }}
      inChat={inChat}
      deleted={card.deleted}
      onClick={id ? () => openGoal(id, goal.title) : undefined}
    />
  )
}
