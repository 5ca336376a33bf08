import { useEffect, useRef, useState, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { cacheTodoForFocus } from '@/records/planning/focus/focusTodo'
import { openFocusForTodo } from '@/records/planning/focus/openFocusForTodo'
import type { Todo } from '@/services/TodosApi'
import { nearestScroller } from '@/ui/layout/nearScroller'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { deleteTodo, saveTodo, toggleTodo } from '../data/todoActions'
import { keyOf } from '../data/todoLists'
import { lowerEdgeOfPage } from '../drag/trackDrag'
import { TodoCreateForm } from '../form/TodoCreateForm'
import { todoPatch, type TodoFormValues } from '../form/todoDraft'
import { TodoEditor } from '../form/TodoEditor'
import type { InlineEdit, TodoHandlers } from '../list/TodoList'
import { EditTodoDialog } from './EditTodoDialog'
import { TodoActionSheet } from './TodoActionSheet'
import { TodoFormSheet } from './TodoFormSheet'

interface TodoEditingOptions {
  /** The goals to choose from. If they are missing, the editor doesn't let the user change a todo's goal. */
  goals?: readonly { id: string; title: string }[]
  /** Whether the editor opens below the todo's row. Otherwise it opens in a sheet. */
  canEditInline?: boolean
  /** The todos of the visible list. */
  todos?: readonly Todo[]
}

interface EditedTodo {
  /** The todo as it was when the editor was opened. */
  todo: Todo
  isInline: boolean
  editor: TodoEditor
}

interface TodoEditing {
  handlers: TodoHandlers
  inlineEdit?: InlineEdit
  /** The sheets and dialogs for editing and deleting a todo. The screen has to render them. */
  sheets: ReactNode
  closeEditor: () => void
}

const ignoreFailure = (work: Promise<unknown>): void => void work.catch(() => undefined)

/** Starts the todo's workout, or opens the focus page if it has none. */
export function startTodo(todo: Todo): void {
  const { id, type, workoutPlanId } = todo
  if (type !== 'workout' || !workoutPlanId) void cacheTodoForFocus(todo).finally(() => openFocusForTodo(id, appRouter))
  else appRouter.push(`/workout/play?id=${encodeURIComponent(workoutPlanId)}&todoId=${encodeURIComponent(id)}`)
}

/** The space to keep free above the composer, where a gradient covers the page. */
const MARGIN = 40

/** Scrolls the editor into view when it opens. Otherwise the composer could hide the editor's buttons. */
function ScrollIntoView({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const hidden = box.current!.getBoundingClientRect().bottom + MARGIN - lowerEdgeOfPage()
    if (hidden > 0) (nearestScroller(box.current!) ?? window).scrollBy({ top: hidden, behavior: 'instant' })
  }, [])
  return <div ref={box}>{children}</div>
}

/** Everything that a screen needs so that its todos can be completed, started, edited and deleted. */
export function useTodoEditing({ goals, canEditInline = false, todos = [] }: TodoEditingOptions): TodoEditing {
  const [actionTodo, setActionTodo] = useState<Todo>()
  const [todoToDelete, setTodoToDelete] = useState<Todo>()
  // `canEditInline` may change when the phone is rotated. An open editor ignores this, because the user would lose the
  // input.
  const [edited, setEdited] = useState<EditedTodo>()
  const edit = (todo: Todo) => {
    // A new editor for the same todo would drop what the user has typed.
    if (edited && keyOf(edited.todo) === keyOf(todo)) return
    setEdited({ todo, isInline: canEditInline, editor: TodoEditor.of(todo) })
  }
  const closeEditor = () => setEdited(undefined)
  const remove = (todo: Todo) => {
    setEdited((shown) => (shown && keyOf(shown.todo) === keyOf(todo) ? undefined : shown))
    return deleteTodo(todo)
  }
  const handlers = useStableHandlers<TodoHandlers>({
    onToggleComplete: (todo) => ignoreFailure(toggleTodo(todo)),
    onOpen: startTodo,
    onOpenActions: setActionTodo,
    onEdit: edit,
    onDelete: setTodoToDelete,
  })
  // While a todo is open, it may be changed on another device.
  const findNow = (opened: Todo) => todos.find((todo) => keyOf(todo) === keyOf(opened))
  const listed = edited && findNow(edited.todo)
  useEffect(() => {
    if (listed) edited?.editor.follow(listed)
  }, [edited, listed])
  const form = edited?.isInline && {
    goals: goals ?? [],
    editingTodo: edited.todo,
    editor: edited.editor,
    onSubmit: async (values: TodoFormValues, before = edited.todo) => {
      const { editor } = edited
      const { draft } = editor.store.getState()
      await saveTodo(before, todoPatch(values))
      const isDone = editor.store.getState().draft === draft
      // While this todo was being saved, the user may have opened the editor for another one, which must stay open.
      if (isDone) setEdited((shown) => (shown?.editor === editor ? undefined : shown))
    },
    onDelete: () => remove(edited.todo),
    onClose: closeEditor,
  }
  const inlineEdit = form && {
    todo: edited.todo,
    content: (
      <ScrollIntoView key={edited.todo.id}>
        <TodoCreateForm {...form} />
      </ScrollIntoView>
    ),
  }
  const sheets = (
    <>
      <TodoActionSheet
        todo={actionTodo && (findNow(actionTodo) ?? actionTodo)}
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
      {/* If another device has moved the todo to another day, its row is gone, and the editor continues in a sheet. */}
      {form && <TodoFormSheet {...form} open={!listed} title="编辑待办" />}
      {todoToDelete && (
        <ConfirmDialog
          open
          onOpenChange={() => setTodoToDelete(undefined)}
          title="删除待办"
          text={`确定要删除「${todoToDelete.title}」吗？删除后不可恢复。`}
          confirm="删除"
          isDangerous
          onConfirm={() => ignoreFailure(remove(todoToDelete))}
        />
      )}
    </>
  )
  return { handlers, inlineEdit: inlineEdit || undefined, sheets, closeEditor }
}
