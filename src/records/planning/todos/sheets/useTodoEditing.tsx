import { useEffect, useRef, useState, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { rememberForFocus } from '@/records/planning/focus/focusTodo'
import { openFocusForTodo } from '@/records/planning/focus/openFocusForTodo'
import type { Todo } from '@/services/TodosApi'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { deleteTodo, saveTodo, toggleTodo } from '../data/todoActions'
import { keyOf } from '../data/todoLists'
import { lowerEdgeOfPage } from '../drag/followPress'
import { TodoCreateForm } from '../form/TodoCreateForm'
import { todoPatch, type TodoFormValues } from '../form/todoDraft'
import { TodoWriting } from '../form/TodoWriting'
import type { InlineEdit, TodoHandlers } from '../list/TodoList'
import { EditTodoDialog } from './EditTodoDialog'
import { TodoActionSheet } from './TodoActionSheet'
import { TodoFormSheet } from './TodoFormSheet'

interface TodoEditingOptions {
  /** Without them todos keep their goal. */
  goals?: readonly { id: string; title: string }[]
  /** A list on view takes the editor below the todo's row; else it opens in a sheet. */
  canEditInline?: boolean
  /** Those of the list on view. */
  todos?: readonly Todo[]
}

interface EditedTodo {
  /** As it was last saved here. */
  todo: Todo
  isInline: boolean
  writing: TodoWriting
}

interface TodoEditing {
  handlers: TodoHandlers
  inlineEdit?: InlineEdit
  /** To be drawn beside the list. */
  sheets: ReactNode
  closeEditor: () => void
}

const ignoreFailure = (work: Promise<unknown>): void => void work.catch(() => undefined)

/** Starts the workout that a todo stands for, or the focus on it. */
export function startTodo(todo: Todo): void {
  const { id, type, workoutPlanId } = todo
  if (type !== 'workout' || !workoutPlanId) void rememberForFocus(todo).finally(() => openFocusForTodo(id, appRouter))
  else appRouter.push(`/workout/play?id=${encodeURIComponent(workoutPlanId)}&todoId=${encodeURIComponent(id)}`)
}

/** The dock begins with a soft shade. */
const AIR = 40

/** What opens low on the page would have its buttons below the composer. */
function InView({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const hidden = box.current!.getBoundingClientRect().bottom + AIR - lowerEdgeOfPage()
    if (hidden > 0) (nearestScroller(box.current!) ?? window).scrollBy({ top: hidden, behavior: 'instant' })
  }, [])
  return <div ref={box}>{children}</div>
}

/** All that a screen with todos needs so that each can be ticked, started, changed and deleted. */
export function useTodoEditing({ goals, canEditInline = false, todos = [] }: TodoEditingOptions): TodoEditing {
  const [actionTodo, setActionTodo] = useState<Todo>()
  const [unwanted, setUnwanted] = useState<Todo>()
  // The place is chosen once: a phone that is turned on its side would else lose what was typed in the other one.
  const [edited, setEdited] = useState<EditedTodo>()
  const edit = (todo: Todo) => setEdited({ todo, isInline: canEditInline, writing: TodoWriting.of(todo) })
  const closeEditor = () => setEdited(undefined)
  const remove = (todo: Todo) => {
    setEdited((shown) => (shown && keyOf(shown.todo) === keyOf(todo) ? undefined : shown))
    return deleteTodo(todo)
  }
  const handlers: TodoHandlers = {
    onToggleComplete: (todo) => ignoreFailure(toggleTodo(todo)),
    onOpen: startTodo,
    onOpenActions: setActionTodo,
    onEdit: edit,
    onDelete: setUnwanted,
  }
  const form = edited?.isInline && {
    goals: goals ?? [],
    editingTodo: edited.todo,
    writing: edited.writing,
    onSubmit: async (values: TodoFormValues) => {
      const { writing } = edited
      const { draft } = writing.store.getState()
      const todo = await saveTodo(edited.todo, todoPatch(values))
      const isDone = writing.store.getState().draft === draft
      // Not one that was opened for another todo while the server took its time.
      setEdited((shown) => (shown?.writing !== writing ? shown : isDone ? undefined : { ...shown, todo }))
    },
    onDelete: () => remove(edited.todo),
    onClose: closeEditor,
  }
  // Another device may have moved the todo to another day.
  const isListed = !!edited && todos.some((todo) => keyOf(todo) === keyOf(edited.todo))
  const inlineEdit = form && {
    todo: edited.todo,
    content: (
      <InView key={edited.todo.id}>
        <TodoCreateForm {...form} />
      </InView>
    ),
  }
  const sheets = (
    <>
      <TodoActionSheet
        todo={actionTodo}
        onClose={() => setActionTodo(undefined)}
        onStart={startTodo}
        onEdit={edit}
        onDelete={remove}
      />
      <EditTodoDialog
        todo={edited?.isInline ? undefined : edited?.todo}
        onClose={closeEditor}
        goals={goals}
        onConfirm={saveTodo}
        onDelete={deleteTodo}
      />
      {form && <TodoFormSheet {...form} open={!isListed} title="编辑待办" />}
      {unwanted && (
        <ConfirmDialog
          open
          onOpenChange={() => setUnwanted(undefined)}
          title="删除待办"
          text={`确定要删除「${unwanted.title}」吗？删除后不可恢复。`}
          confirm="删除"
          isDangerous
          onConfirm={() => ignoreFailure(remove(unwanted))}
        />
      )}
    </>
  )
  return { handlers, inlineEdit: inlineEdit || undefined, sheets, closeEditor }
}
