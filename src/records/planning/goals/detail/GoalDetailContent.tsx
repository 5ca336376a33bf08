import { CirclePause, CirclePlay } from 'lucide-react'
import type { ReactNode } from 'react'
import { toast } from 'sonner'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { PageContainer } from '@/ui/page/PageContainer'
import { GoalNotes } from '../notes/GoalNotes'
import { TeamBanner } from '../team/TeamBanner'
import { GoalTodosCard } from '../todos/GoalTodosCard'
import { GoalOverviewCard } from './GoalOverviewCard'
import { GoldenCircleReviewCard } from './GoldenCircleReviewCard'
import { KeyResultsCard } from './KeyResultsCard'
import type { OpenGoal } from './useGoalDetailScreen'

interface GoalDetailContentProps {
  screen: OpenGoal
  /** The goal's action menu, for the detail pane, which has no header for it. */
  menu?: ReactNode
  onComposerAtEdge?: (isThere: boolean) => void
}

/** The content of a goal, on its page and in the detail pane. */
export function GoalDetailContent({ screen, menu, onComposerAtEdge }: GoalDetailContentProps) {
  const { goal, editor, isPaused } = screen
  return (
    <PageContainer maxWidth="desktop" className="pb-24">
      {isPaused && (
        <div className="mt-3 flex items-center gap-2.5 rounded-inner bg-warning-soft py-2 pr-2 pl-3 text-sm text-warning">
          <CirclePause size={18} aria-hidden />
          <p className="grow">目标已暂停</p>
          <Button variant="outline" size="sm" onClick={() => void editor.resume()}>
            <CirclePlay size={16} aria-hidden />
            恢复目标
          </Button>
          {menu}
        </div>
      )}
      <div onClick={isPaused ? remindOfPause : undefined}>
        <div inert={isPaused} className={cn(isPaused && 'opacity-40 select-none')}>
          <GoalOverviewCard screen={screen} menu={!isPaused && menu} />
          <GoalTodosCard goal={goal} />
          <TeamBanner goalId={goal.id} />
          <KeyResultsCard screen={screen} />
          <GoldenCircleReviewCard screen={screen} />
        </div>
      </div>
      <GoalNotes goal={goal} onComposerAtEdge={onComposerAtEdge} />
    </PageContainer>
  )
}

const remindOfPause = () => toast('目标已暂停，请先恢复', { id: 'goal-paused' })
