import { Play } from 'lucide-react'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { isNotFound } from '@/core/http/ApiError'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { usePaneTitle } from '@/shell/pane/usePaneTitle'
import { Button } from '@/ui/form/Button'
import { VelmorineTodo } from '@/ui/icons/brandIcons'
import { RecordStates } from '@/ui/page/RecordStates'
import { Skeleton } from '@/ui/page/Skeleton'
import { deleteTodo, saveTodo } from '../data/todoActions'
import { useGoals } from '../data/useTodos'
import { TodoCreateForm } from '../form/TodoCreateForm'
import { todoPatch } from '../form/todoDraft'
import { startTodo } from '../sheets/useTodoEditing'

const closePane = () => useDetailPaneStore.getState().pop()

/** A todo in the detail pane, where it can be edited or started. */
export function TodoDetail({ id }: { id: string }) {
  const { goals, isLoading } = useGoals()
  const isOnView = useIsOnView()
  const query = useLocalFirstQuery<Todo>({
    key: ['todos', 'one', { id }],
    schema: 1,
    policy: { isWholeOffline: true },
    fetcher: () => TodosApi.getById(id),
    offlineFallback: () => TodosApi.getById(id),
  })
  usePaneTitle(id, query.data?.title)
  const loading = <Skeleton className="m-5 h-40" />
  if (isLoading) return loading
  return (
    <RecordStates
      // If the todo was deleted on another device, its cached copy isn't shown.
      query={isNotFound(query.error) ? { ...query, data: undefined } : query}
      loading={loading}
      failed="待办加载失败"
      icon={VelmorineTodo}
      gone="待办不存在或已被删除"
      exit={{ label: '关闭', onPress: closePane }}
    >
      {(todo) => (
        <div className="grid gap-5 p-5">
          <TodoCreateForm
            goals={goals}
            editingTodo={todo}
            showHeader={false}
            onSubmit={async (values) => {
              await saveTodo(todo, todoPatch(values))
              await query.refresh({ force: true })
            }}
            onDelete={async () => {
              await deleteTodo(todo)
              if (isOnView.current) closePane()
            }}
          />
          <Button variant="secondary" size="lg" onClick={() => startTodo(todo)}>
            <Play size={18} aria-hidden />
            开始代办
          </Button>
        </div>
      )}
    </RecordStates>
  )
}
