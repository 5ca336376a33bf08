import { Calendar, ChevronDown, Plus } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { NOTES_COMPOSE_HREF } from '@/core/pages/pageSegments'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { shouldShowFirstNoteHint } from '@/onboarding/hintsDue'
import { useGoals, useTodosOfDay } from '@/records/planning/todos/data/useTodos'
import { TodoCreateForm } from '@/records/planning/todos/form/TodoCreateForm'
import { groupTodos, type TodoGroup } from '@/records/planning/todos/list/groupTodos'
import { TodoGroupedList } from '@/records/planning/todos/list/TodoGroupedList'
import { useKeptDay } from '@/records/planning/todos/page/useShownDay'
import { createTodoOn, CreateTodoBottomSheet } from '@/records/planning/todos/sheets/CreateTodoBottomSheet'
import { useTodoEditing } from '@/records/planning/todos/sheets/useTodoEditing'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { Surface } from '@/ui/overlays/Surface'
import { Skeleton } from '@/ui/page/Skeleton'
import { PlanProposals } from './PlanProposals'
import { useTodayPlan } from './useTodayPlan'

const COLLAPSED_KEY = 'home-today-plan-collapsed'
const CALENDAR_HREF = `${actionSegmentHref('todos')}&mode=calendar`

/** Today's todos in the chat. On a day without any, it shows buttons for things to start with. */
export function TodayPlanPanel({ today }: { today: string }) {
  const { goals, areGoalsKnown } = useGoals()
  const { todos, isLoading, hasFailed, retry } = useTodosOfDay(today)
  const plan = useTodayPlan(today)
  const isMobile = useIsMobile()
  const [isCollapsed, setCollapsed] = useState(() => keyValueStore.read(COLLAPSED_KEY) === '1')
  // The form stays where it was opened: in the panel or in a sheet. If it moved when a phone is rotated, the input
  // would be lost.
  const [creating, setCreating] = useState<'inline' | 'sheet'>()
  const create = () => setCreating(isMobile ? 'sheet' : 'inline')
  const stopCreating = () => setCreating(undefined)
  const dayOfForm = useKeptDay(today, !!creating)
  const { handlers, inlineEdit, sheets } = useTodoEditing({ goals, canEditInline: !isMobile, todos })

  const isFormOpen = creating === 'inline'
  const isPlanning = plan.status !== 'idle'
  const hasList = todos.length > 0 || isPlanning
  const isSummary = todos.length > 0 && isCollapsed && !isPlanning && !isFormOpen
  const toggle = () => {
    keyValueStore.write(COLLAPSED_KEY, isCollapsed ? '0' : '1')
    setCollapsed(!isCollapsed)
  }
  return (
    <>
      {hasList || isFormOpen ? (
        <Surface role="group" aria-label="今日计划" className="rounded-card p-3 text-sm">
          {todos.length > 0 && (
            <h2>
              <button
                type="button"
                aria-expanded={!isCollapsed}
                onClick={toggle}
                className="relative mb-1 flex w-full items-center justify-between font-semibold after:absolute after:inset-x-0 after:-inset-y-2.5"
              >
                今日计划
                <ChevronDown
                  size={18}
                  aria-hidden
                  className={cn('text-muted-foreground transition-transform', isCollapsed && '-rotate-90')}
                />
              </button>
            </h2>
          )}
          {isSummary ? (
            groupTodos(todos, goals, areGoalsKnown).map((group) => <GroupLine key={group.goalId ?? ''} {...group} />)
          ) : (
            <>
              {isPlanning && <PlanProposals plan={plan} goals={goals} />}
              {/* The groups are closer together than on the todo page. */}
              <div className="[--gap-section:0.25rem]">
                <TodoGroupedList
                  goals={goals}
                  areGoalsKnown={areGoalsKnown}
                  todos={todos}
                  handlers={handlers}
                  inlineEdit={inlineEdit}
                  empty={null}
                />
              </div>
              <footer className={cn('-my-2 flex justify-between', hasList && 'mt-2 border-t border-border')}>
                <FootButton
                  onClick={isFormOpen ? stopCreating : create}
                  className={cn('-ml-3', isFormOpen && 'text-primary')}
                >
                  <Plus size={16} aria-hidden />
                  {isFormOpen ? '收起' : '添加待办'}
                </FootButton>
                <FootButton onClick={() => appRouter.push(CALENDAR_HREF)} className="-mr-3">
                  <Calendar size={16} aria-hidden />
                  安排日程
                </FootButton>
              </footer>
              {isFormOpen && (
                <div className="mt-2 rounded-inner bg-fill p-card">
                  <TodoCreateForm
                    goals={goals}
                    draftId="home"
                    onSubmit={(values) => createTodoOn(dayOfForm, values)}
                    onClose={stopCreating}
                  />
                </div>
              )}
            </>
          )}
        </Surface>
      ) : isLoading ? (
        <div role="status" aria-label="今日计划加载中..." className="mx-auto w-2/3">
          <Skeleton className="h-touch rounded-full" />
        </div>
      ) : hasFailed ? (
        <div className="flex min-h-touch items-center justify-center gap-2 text-sm text-muted-foreground">
          今日计划加载失败
          <Button variant="link" size="sm" onClick={retry}>
            重试
          </Button>
        </div>
      ) : (
        <QuickActions onCreate={create} onPlan={goals.length ? plan.ask : undefined} />
      )}
      {sheets}
      <CreateTodoBottomSheet
        open={creating === 'sheet'}
        onClose={stopCreating}
        goals={goals}
        selectedDate={dayOfForm}
      />
    </>
  )
}

function GroupLine({ title, todos }: TodoGroup) {
  const open = todos.filter(({ completed }) => !completed).length
  return (
    <p className="flex justify-between gap-3 py-1 text-muted-foreground tabular-nums">
      <span className="truncate">{title}</span>
      <span className="shrink-0">{open ? `${open}项待办` : `${todos.length}项`}</span>
    </p>
  )
}

interface FootButtonProps {
  onClick: () => void
  className: string
  children: ReactNode
}

const FootButton = ({ className, ...rest }: FootButtonProps) => (
  <Button variant="ghost" size="sm" className={cn('font-normal text-muted-foreground', className)} {...rest} />
)

function QuickActions({ onCreate, onPlan }: { onCreate: () => void; onPlan?: () => void }) {
  // If the hint at the top of the chat already offers to write a note, the button for it is left out.
  const hasNoteHint = useOnboardingStore(shouldShowFirstNoteHint)
  const actions = [
    !hasNoteHint && { label: '写随记', onClick: () => appRouter.push(NOTES_COMPOSE_HREF) },
    { label: '添加待办', onClick: onCreate },
    onPlan && { label: '帮我规划', onClick: onPlan },
  ].filter((action) => !!action)
  return (
    <div role="group" aria-label="今天可以做的事" className="flex flex-wrap justify-center gap-2">
      {actions.map(({ label, onClick }) => (
        <Button key={label} variant="secondary" onClick={onClick} className="h-touch rounded-full font-normal">
          {label}
        </Button>
      ))}
    </div>
  )
}
