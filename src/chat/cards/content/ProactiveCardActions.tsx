/*
 * Draws the button that leads from a proactive message to a fitting page. The part of the card
 * type after "proactive:" selects an action with label, icon and target from a table, and kinds
 * that are not in it get a general action. A click reports the message's entity id, if there is
 * one, and opens the page without waiting for the report.
 */
import { Heart, Target } from 'lucide-react'
import type { ComponentType } from 'react'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { TrackingApi } from '@/services/TrackingApi'
import { Button } from '@/ui/form/Button'
import { VelmorineAssistant, VelmorineDiary, VelmorineTrack } from '@/ui/icons/brandIcons'

interface ProactiveAction {
  label: string
  icon: ComponentType<{ size?: number }>
  /**
   * Receives the message's goal id, which actions without a goal page ignore.
   */
  href: (goalId?: string | null) => string
}

/**
 * The id is escaped because it is part of a query: "a/b" becomes "a%2Fb". Without an id, the list
 * of goals is opened.
 */
const goalHref: ProactiveAction['href'] = (goalId) =>
  goalId ? `/goal-detail?id=${encodeURIComponent(goalId)}` : actionSegmentHref('goals')
const writeDiary = (label: string, icon: ProactiveAction['icon']): ProactiveAction => ({
  label,
  icon,
  href: () => '/create-diary',
})

/** The button for each kind of proactive message, or `null` if this kind has no button. */
const PROACTIVE_ACTIONS = new Map<string, ProactiveAction | null>(
  Object.entries({
    goal_stagnation: null,
    goal_deadline: { label: '查看目标', icon: Target, href: goalHref },
    goal_milestone: { label: '记录进度', icon: VelmorineTrack, href: goalHref },
    goal_completed: { label: '看看目标', icon: Target, href: goalHref },
    streak_risk: writeDiary('写日记', VelmorineDiary),
    achievement: writeDiary('写日记', VelmorineDiary),
    mood_support: writeDiary('写写心情', Heart),
  }),
)
/**
 * For kinds that are not in the table, so that a new kind still gets a working button.
 */
const TALK: ProactiveAction = { label: '去聊聊', icon: VelmorineAssistant, href: () => '/' }

interface ProactiveCardActionsProps {
  message: ChatMessage
  showGoalTitle?: boolean
}

/** The button under a proactive message of the assistant. */
export function ProactiveCardActions({ message, showGoalTitle = true }: ProactiveCardActionsProps) {
  const { cardType = '', cardEntityId, goal, goalId } = message
  // "proactive:mood_support" gives "mood_support". Other card types, and the prefix alone, give
  // `undefined` and therefore no button.
  const kind = /^proactive:(.+)/.exec(cardType)?.[1]
  // `has` separates a kind that is listed with `null` from one that is not listed. With `get(kind)
  // ?? TALK`, "goal_stagnation" would wrongly get the general button.
  const action = kind && (PROACTIVE_ACTIONS.has(kind) ? PROACTIVE_ACTIONS.get(kind) : TALK)
  if (!action) return null
  // Only goal kinds show a title, even if another message carries a goal as well. A missing or
  // empty title leaves the plain label.
  const title = showGoalTitle && kind.startsWith('goal_') && goal?.title
  const label = title ? `${action.label}：${title}` : action.label
  const go = () => {
    // The report is not awaited. Its `catch` logs a failure, which would otherwise be an unhandled
    // rejection.
    if (cardEntityId)
      TrackingApi.markProactiveClicked(cardEntityId).catch((failure: unknown) =>
        appLogger.warn('[Proactive] 点击上报失败', {
          error: failure instanceof Error ? failure.message : String(failure),
        }),
      )
    appRouter.push(action.href(goalId))
  }
  return (
    <Button variant="secondary" size="sm" title={label} className="max-w-full shrink rounded-full" onClick={go}>
      <action.icon size={16} />
      <span className="truncate">{label}</span>
    </Button>
  )
}
