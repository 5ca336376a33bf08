import { useEffect, useImperativeHandle, useState, type Ref } from 'react'
import { toast } from 'sonner'
import { cn } from '@/ui/cn'
import { VelmorineAction } from '@/ui/icons/brandIcons'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { useSelection } from '@/ui/lists/useSelection'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { EmptyState } from '@/ui/page/EmptyState'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { Skeleton } from '@/ui/page/Skeleton'
import { TodoCalendarStrip } from '../calendar/TodoCalendarStrip'
import { deleteTodos, moveTodoToDate } from '../data/todoActions'
import { keyOf } from '../data/todoLists'
import { useGoals, useTodosOfDay } from '../data/useTodos'
import { groupTodos } from '../list/groupTodos'
import { TodoGroupedList } from '../list/TodoGroupedList'
import { CreateTodoBottomSheet } from '../sheets/CreateTodoBottomSheet'
import { useTodoEditing } from '../sheets/useTodoEditing'
import { ScrollToNow } from '../timeline/ScrollToNow'
import { TodoDayHeader } from './TodoDayHeader'
import { TodoTimelineWithSlots } from './TodoTimelineWithSlots'
import { useShownDay } from './useShownDay'
import { useTodoMode } from './useTodoMode'

const MODES = [
  { value: 'list', label: '清单' },
  { value: 'calendar', label: '时间轴' },
] as const

export interface TodosViewHandle {
  openCreate: () => void
}

interface TodosViewProps {
  /** The page that contains this view. Its URL may select the list or the timeline. */
  route: '/todos' | '/goals'
  /** Whether this view is visible. */
  isActive: boolean
  ref?: Ref<TodosViewHandle>
}

/** A day's todos, as a list or on a timeline. */
export function TodosView({ route, isActive, ref }: TodosViewProps) {
  const [mode, setMode] = useTodoMode({ route, isActive })
  const [isConfirming, setConfirming] = useState(false)
  const [creating, setCreating] = useState<{ time?: string }>()
  const sorting = useState<string>()
  const { today, date, setDate } = useShownDay(!!creating || isConfirming)
  const { todos, isLoading, hasFailed, retry } = useTodosOfDay(date)
  const {
    goals,
    areGoalsKnown,
    isLoading: areGoalsLoading,
    hasFailed: haveGoalsFailed,
    refresh: refreshGoals,
  } = useGoals()
  const shown = mode === 'list' ? groupTodos(todos, goals, areGoalsKnown).flatMap((group) => group.todos) : todos
  const choosing = useSelection(shown.map(keyOf))
  const selection = choosing.isChoosing ? { keys: choosing.ids, onToggle: choosing.toggle } : undefined
  // The timeline has no room for the inline editor.
  const canEditInline = !useIsMobile() && mode === 'list' && !selection
  const { handlers, inlineEdit, sheets, closeEditor } = useTodoEditing({ goals, canEditInline, todos: shown })
  useImperativeHandle(ref, () => ({ openCreate: () => setCreating({}) }))

  // A todo may belong to a new goal that isn't loaded yet. Load the goals again, or the todo would be listed without a
  // goal.
  const newGoalId = todos.find(({ goalId }) => goalId && !goals.some(({ id }) => id === goalId))?.goalId
  useEffect(() => {
    if (newGoalId && !areGoalsLoading) void refreshGoals({ force: true })
  }, [newGoalId, areGoalsLoading, refreshGoals])

  const areSomeMissing = haveGoalsFailed && shown.length < todos.length
  /** Ends selecting and editing before another day or mode is shown. Otherwise both would continue there. */
  const endEditing = () => {
    choosing.end()
    closeEditor()
  }
  const deleteChosen = async () => {
    try {
      await deleteTodos(shown.filter((todo) => choosing.ids.has(keyOf(todo))))
      choosing.end()
      toast.success('已删除')
    } catch {
      // `deleteTodos` has shown the error. The todos stay selected for another try.
    }
  }

  return (
    <>
      <TodoCalendarStrip
        selectedDate={date}
        onSelectDate={(next) => {
          setDate(next)
          endEditing()
        }}
        todosByDate={isLoading || hasFailed ? {} : { [date]: todos }}
      />
      {/* The timeline opens scrolled down. The switch is sticky, so that the user can go back to the list. */}
      <div className={cn('pt-2.5 pb-3', mode === 'calendar' && 'sticky top-0 z-sticky bg-background')}>
        <SegmentedControl
          ariaLabel="显示方式"
          options={MODES}
          value={mode}
          onChange={(next) => {
            setMode(next)
            endEditing()
          }}
          className="tablet:w-60"
        />
      </div>
      <TodoDayHeader
        title={date === today ? '今日待办' : '当日待办'}
        hasTodos={todos.length > 0}
        chosenCount={selection?.keys.size}
        onChoose={() => {
          closeEditor()
          choosing.start()
        }}
        onChooseAll={choosing.chooseAll}
        onDelete={() => setConfirming(true)}
        onCancel={choosing.end}
      />
      {isLoading || areGoalsLoading ? (
        <LoadingRows />
      ) : hasFailed ? (
        <LoadFailed onRetry={retry} />
      ) : mode === 'list' ? (
        <TodoGroupedList
          key={date}
          goals={goals}
          areGoalsKnown={areGoalsKnown}
          todos={todos}
          handlers={handlers}
          selection={selection}
          inlineEdit={inlineEdit}
          onMoveToDate={(todo, to) => void moveTodoToDate(todo, to).catch(() => undefined)}
          alwaysShowHandles
          sorting={sorting}
          empty={
            !areSomeMissing && (
              <EmptyState
                icon={VelmorineAction}
                title={date === today ? '今天还没有待办' : '该日期没有待办'}
                hint="点右上角的加号，添一件小事"
              />
            )
          }
        />
      ) : (
        <ScrollToNow isActive={isActive}>
          <TodoTimelineWithSlots
            key={date}
            date={date}
            todos={todos}
            handlers={handlers}
            selection={selection}
            onCreate={(time) => setCreating({ time })}
          />
        </ScrollToNow>
      )}
      {areSomeMissing && (
        <LoadFailed
          message="目标没有取到，属于它们的待办暂时看不到"
          onRetry={() => void refreshGoals({ force: true })}
        />
      )}
      {sheets}
      <CreateTodoBottomSheet
        open={!!creating}
        onClose={() => setCreating(undefined)}
        goals={goals}
        selectedDate={date}
        initialTime={creating?.time}
      />
      <ConfirmDialog
        open={isConfirming}
        onOpenChange={setConfirming}
        title="删除待办"
        text={`确定删除选中的 ${choosing.ids.size} 个待办吗？删除后不可恢复。`}
        confirm="删除"
        isDangerous
        onConfirm={() => void deleteChosen()}
      />
    </>
  )
}

const LoadingRows = () => (
  <div role="status" aria-label="加载中..." className="grid gap-5 py-3">
    {['w-3/5', 'w-2/5', 'w-1/2'].map((width) => (
      <Skeleton key={width} className={`h-5 ${width}`} />
    ))}
  </div>
)
