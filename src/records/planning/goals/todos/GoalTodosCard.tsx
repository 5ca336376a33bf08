import { ListChecks, Plus, Sparkles } from 'lucide-react'
import { useState } from 'react'
import type { Goal } from '@/services/GoalsApi'
import type { Todo } from '@/services/TodosApi'
import { Button } from '@/ui/form/Button'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { Skeleton } from '@/ui/page/Skeleton'
import { TodoCalendarStrip } from '../../todos/calendar/TodoCalendarStrip'
import { arrangeTodos, createTodo, moveTodoToDate } from '../../todos/data/todoActions'
import { useTodosAround, useTodosOfDay } from '../../todos/data/useTodos'
import { TodoCreateForm } from '../../todos/form/TodoCreateForm'
import { moveInGroups } from '../../todos/list/groupTodos'
import { TodoDragArea } from '../../todos/list/TodoDragArea'
import { TodoList } from '../../todos/list/TodoList'
import { TodoTimelineWithSlots } from '../../todos/page/TodoTimelineWithSlots'
import { useShownDay } from '../../todos/page/useShownDay'
import { createTodoOn, CreateTodoBottomSheet } from '../../todos/sheets/CreateTodoBottomSheet'
import { useTodoEditing } from '../../todos/sheets/useTodoEditing'
import { GoalSection } from '../detail/GoalSection'
import { RecommendationPreview } from '../recommend/RecommendationPreview'
import { RecommendQuestionnaireSheet } from '../recommend/RecommendQuestionnaireSheet'
import { useTodoRecommendation } from '../recommend/useTodoRecommendation'

const MODES = [
  { value: 'list', label: '清单' },
  { value: 'calendar', label: '时间轴' },
] as const

const ignoreFailure = (work: Promise<unknown>): void => void work.catch(() => undefined)

function byDay(todos: readonly Todo[]): Record<string, Todo[]> {
  const days: Record<string, Todo[]> = {}
  for (const todo of todos) (days[todo.date] ??= []).push(todo)
  return days
}

/** The goal's todos, day by day. They are the same todos as on the todo page. */
export function GoalTodosCard({ goal }: { goal: Goal }) {
  const [mode, setMode] = useState<'list' | 'calendar'>('list')
  // The form for a new todo opens either within the page or in a sheet, and stays there. If it moved to a sheet when
  // the window becomes narrow, the user's input would be lost.
  const [creating, setCreating] = useState<{ isInline: boolean; time?: string }>()
  const stopCreating = () => setCreating(undefined)
  const { date, setDate } = useShownDay(!!creating)
  const isPhone = useIsMobile()
  const goals = [goal]
  const isOfGoal = ({ goalId }: Todo) => goalId === goal.id
  const day = useTodosOfDay(date)
  const todos = day.todos.filter(isOfGoal)
  const months = useTodosAround(date).filter(isOfGoal)
  const { handlers, inlineEdit, sheets, closeEditor } = useTodoEditing({
    goals,
    canEditInline: !isPhone && mode === 'list',
    todos,
  })
  const todoRec = useTodoRecommendation(goal.id)
  const { recommendations, isGeneratingQuestions } = todoRec

  const create = () => {
    // Cancels questions that the assistant is still preparing, which would open over the form.
    todoRec.handleCloseQuestionnaire()
    setCreating({ isInline: !isPhone })
  }
  const drop = (todo: Todo, overId: string) => {
    const move = moveInGroups([{ goalId: goal.id, title: goal.title, todos }], todo, overId)
    if (move) ignoreFailure(arrangeTodos(todo, move))
  }
  return (
    <GoalSection icon={ListChecks} title="待办">
      <TodoCalendarStrip
        selectedDate={date}
        onSelectDate={(next) => {
          closeEditor()
          setDate(next)
        }}
        todosByDate={{ ...byDay(months), [date]: todos }}
        selfFetch={false}
      />
      <SegmentedControl
        ariaLabel="显示方式"
        options={MODES}
        value={mode}
        onChange={(next) => {
          closeEditor()
          setMode(next)
        }}
        className="mx-auto mt-2.5 mb-3 w-60"
      />
      {day.hasFailed ? (
        <LoadFailed onRetry={day.retry} />
      ) : day.isLoading ? (
        <Skeleton className="my-3 h-5 w-2/5" />
      ) : mode === 'calendar' ? (
        <TodoTimelineWithSlots
          key={date}
          date={date}
          todos={todos}
          handlers={handlers}
          onCreate={(time) => setCreating({ isInline: false, time })}
        />
      ) : todos.length ? (
        <TodoDragArea todos={todos} onDrop={drop} onMoveToDate={(todo, to) => ignoreFailure(moveTodoToDate(todo, to))}>
          <TodoList todos={todos} handlers={handlers} inlineEdit={inlineEdit} showDragHandles />
        </TodoDragArea>
      ) : (
        <p className="py-3 text-center text-sm text-muted-foreground">当天没有待办</p>
      )}
      <div className="flex items-center justify-between gap-3">
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isPhone ? undefined : !!creating?.isInline}
          onClick={() => (creating ? stopCreating() : create())}
          className="-ml-3 font-normal"
        >
          <Plus size={16} aria-hidden />
          {creating?.isInline ? '收起' : '添加待办'}
        </Button>
        <Button
          variant="ghost"
          size="sm"
          data-keep-clear
          busy={isGeneratingQuestions}
          onClick={() => void todoRec.handleRecommend()}
          className="-mr-3 font-normal text-muted-foreground"
        >
          {!isGeneratingQuestions && <Sparkles size={16} aria-hidden />}
          {isGeneratingQuestions ? '思考中...' : '让管家推荐'}
        </Button>
      </div>
      {creating?.isInline && (
        <div className="mt-2 rounded-card bg-fill p-card">
          <TodoCreateForm
            goals={goals}
            defaultGoalId={goal.id}
            onSubmit={(values) => createTodoOn(date, values)}
            onClose={stopCreating}
          />
        </div>
      )}
      {recommendations.length > 0 && (
        <RecommendationPreview
          {...todoRec}
          onToggleSelection={todoRec.toggleRecSelection}
          onClear={todoRec.clearRecommendations}
          onConfirm={() =>
            void todoRec.createSelected(({ title, estimatedSeconds }) =>
              createTodo(goal.id, { title, date, ...(estimatedSeconds && { estimatedSeconds }) }),
            )
          }
        />
      )}
      <RecommendQuestionnaireSheet todoRec={todoRec} />
      {sheets}
      <CreateTodoBottomSheet
        open={creating?.isInline === false}
        onClose={stopCreating}
        goals={goals}
        defaultGoalId={goal.id}
        selectedDate={date}
        initialTime={creating?.time}
      />
    </GoalSection>
  )
}
