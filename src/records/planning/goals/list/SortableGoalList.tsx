import { GripVertical } from 'lucide-react'
import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import type { Goal } from '@/services/GoalsApi'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { SortableList, useSortableItem } from '@/ui/lists/SortableList'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { ActionContextMenu } from '@/ui/overlays/ActionContextMenu'
import { goalProgress, goalTime } from '../data/goalNumbers'
import { goalDetailHref, useOpenGoal } from '../data/useOpenGoal'
import { GoalCard } from './GoalCard'

interface SortableGoalListProps {
  goals: readonly Goal[]
  /** Whether the arrow keys move through the list. False while the list is hidden. */
  hasKeyboard: boolean
  onMove: (id: string, onto: string) => void
}

export function SortableGoalList({ goals, hasKeyboard, onMove }: SortableGoalListProps) {
  const openGoal = useOpenGoal()
  const { mode, hasFinePointer } = useLayoutMode()
  const [activeId, setActiveId] = useState<string | null>(null)
  const openId = useDetailPaneStore(({ stack }) => {
    const top = stack.at(-1)
    return top?.kind === 'entity' && top.entity === 'goal' ? top.id : undefined
  })
  const ids = goals.map(({ id }) => id)
  const { containerRef } = useListKeyboardNavigation({
    items: ids,
    activeId,
    onActiveChange: setActiveId,
    onOpen: (id) => openGoal(id, goals.find((goal) => goal.id === id)?.title),
    enabled: hasKeyboard && hasFinePointer && isPcLayoutMode(mode),
  })
  return (
    <SortableList ids={ids} onMove={onMove} hasHandles>
      <div ref={containerRef} className="grid gap-stack">
        {goals.map((goal) => (
          <SortableGoalItem
            key={goal.id}
            goal={goal}
            isActive={goal.id === activeId}
            isOpen={goal.id === openId}
            onOpen={() => openGoal(goal.id, goal.title)}
          />
        ))}
      </div>
    </SortableList>
  )
}

interface SortableGoalItemProps {
  goal: Goal
  isActive: boolean
  isOpen: boolean
  onOpen: () => void
}

function SortableGoalItem({ goal, isActive, isOpen, onOpen }: SortableGoalItemProps) {
  const { item, handle, isDragging } = useSortableItem(goal.id)
  const today = useToday()
  const href = goalDetailHref(goal.id)
  const actions = [
    { id: 'open', label: '打开', onSelect: onOpen },
    { id: 'page', label: '打开完整页面', onSelect: () => appRouter.push(href) },
    { id: 'copy', label: '复制链接', onSelect: () => void copyTextToClipboard(window.location.origin + href) },
  ]
  return (
    <div {...item} className={cn('min-w-0', isDragging && 'relative z-float opacity-50')}>
      <ActionContextMenu actions={actions}>
        <GoalCard
          goal={{ ...goal, progress: goalProgress(goal), daysLeft: goalTime(goal, today).daysLeft }}
          onClick={onOpen}
          active={isActive}
          isOpen={isOpen}
          headerRight={
            <>
              {goal.expertTeam && <ExpertTeamBadge team={goal.expertTeam} />}
              <button
                type="button"
                {...handle}
                aria-label={`拖拽排序：${goal.title}`}
                onClick={(event) => event.stopPropagation()}
                className={cn(TOUCH_AREA, '-mr-1.5 shrink-0 cursor-grab touch-none text-muted-foreground')}
              >
                <GripVertical size={16} aria-hidden />
              </button>
            </>
          }
        />
      </ActionContextMenu>
    </div>
  )
}

function ExpertTeamBadge({ team }: { team: NonNullable<Goal['expertTeam']> }) {
  const count = (team.base?.length ?? 0) + (team.residents?.length ?? 0)
  return (
    <span className="shrink-0 text-xs text-muted-foreground tabular-nums">智囊团{count > 0 && ` · ${count}人`}</span>
  )
}
