import { Play } from 'lucide-react'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { Button } from '@/ui/form/Button'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'
import { deleteTodo, saveTodo } from '../data/todoActions'
import { useGoals } from '../data/useTodos'
import { TodoCreateForm } from '../form/TodoCreateForm'
import { todoPatch } from '../form/todoDraft'
import { startTodo } from '../sheets/useTodoEditing'

/** One todo beside the page: to be started, or written anew. */
export function TodoDetail({ id }: { id: string }) {
  const { goals, isLoading } = useGoals()
  const isOnView = useIsOnView()
  const { data, isInitialLoading, refresh } = useLocalFirstQuery<Todo>({
    key: ['todos', 'one', { id }],
    schema: 1,
    policy: { eachVisit: true, isWholeOffline: true },
    fetcher: () => TodosApi.getById(id),
    offlineFallback: () => TodosApi.getById(id),
  })
  if (isInitialLoading || isLoading) return <Skeleton className="m-5 h-40" />
  if (!data) return <LoadFailed onRetry={() => void refresh({ force: true })} />
  return (
    <div className="grid gap-5 p-5">
      <TodoCreateForm
        goals={goals}
        editingTodo={data}
        showHeader={false}
        onSubmit={async (values) => {
          await saveTodo(data, todoPatch(values))
          await refresh({ force: true })
        }}
        onDelete={async () => {
          await deleteTodo(data)
          if (isOnView.current) useDetailPaneStore.getState().pop()
        }}
      />
      <Button variant="secondary" size="lg" onClick={() => startTodo(data)}>
        <Play size={18} aria-hidden />
        开始代办
      </Button>
    </div>
  )
}
