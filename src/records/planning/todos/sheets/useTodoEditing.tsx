import { useState, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { openFocusForTodo } from '@/records/planning/focus/openFocusForTodo'
import type { Todo } from '@/services/TodosApi'
import { deleteTodo, saveTodo, toggleTodo } from '../data/todoActions'
import { TodoCreateForm } from '../form/TodoCreateForm'
import { todoPatch } from '../form/todoDraft'
import type { InlineEdit, TodoHandlers } from '../list/TodoList'
import { EditTodoDialog } from './EditTodoDialog'
import { TodoActionSheet } from './TodoActionSheet'

interface TodoEditingOptions {
  /** Without them todos keep their goal. */
  goals?: readonly { id: string; title: string }[]
  /** A list on view takes the editor below the todo's row; else it opens in a sheet. */
  canEditInline?: boolean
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
export function startTodo({ id, type, workoutPlanId }: Todo): void {
  if (type !== 'workout' || !workoutPlanId) return openFocusForTodo(id, appRouter)
  appRouter.push(`/workout/play?id=${encodeURIComponent(workoutPlanId)}&todoId=${encodeURIComponent(id)}`)
}

/** All that a screen with todos needs so that each can be ticked, started, changed and deleted. */
export function useTodoEditing({ goals, canEditInline = false }: TodoEditingOptions): TodoEditing {
  const [actionTodo, setActionTodo] = useState<Todo>()
  const [editedTodo, setEditedTodo] = useState<Todo>()
  const closeEditor = () => setEditedTodo(undefined)
  const handlers: TodoHandlers = {
    onToggleComplete: (todo) => ignoreFailure(toggleTodo(todo)),
    onOpen: startTodo,
    onOpenActions: setActionTodo,
    onEdit: setEditedTodo,
    onDelete: (todo) => ignoreFailure(deleteTodo(todo)),
  }
  const inlineEdit = canEditInline &&
    editedTodo && {
      todoId: editedTodo.id,
      content: (
        <TodoCreateForm
          key={editedTodo.id}
          goals={goals ?? []}
          editingTodo={editedTodo}
          onSubmit={(values) => saveTodo(editedTodo, todoPatch(values))}
          onDelete={async () => {
            await deleteTodo(editedTodo)
            closeEditor()
          }}
          onClose={closeEditor}
        />
      ),
    }
  const sheets = (
    <>
      <TodoActionSheet
        todo={actionTodo}
        onClose={() => setActionTodo(undefined)}
        onStart={startTodo}
        onEdit={setEditedTodo}
        onDelete={deleteTodo}
      />
      <EditTodoDialog
        todo={canEditInline ? undefined : editedTodo}
        onClose={closeEditor}
        goals={goals}
        onConfirm={saveTodo}
        onDelete={deleteTodo}
      />
    </>
  )
  return { handlers, inlineEdit: inlineEdit || undefined, sheets, closeEditor }
}
