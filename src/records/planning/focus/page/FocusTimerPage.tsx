import { useEffect } from 'react'
import { useSearch } from 'wouter'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { VelmorineTodo } from '@/ui/icons/brandIcons'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { RecordStates } from '@/ui/page/RecordStates'
import { Spinner } from '@/ui/page/Spinner'
import { timeTextOf } from '../../todos/data/timeText'
import { todoPatch } from '../../todos/form/todoDraft'
import { TodoFormSheet } from '../../todos/sheets/TodoFormSheet'
import { DEFAULT_FOCUS_SECONDS } from '../countdownRules'
import { CountdownStore, useCountdown } from '../CountdownStore'
import { FocusHistorySheet } from './FocusHistorySheet'
import { FocusStage } from './FocusStage'
import { FocusTimer } from './FocusTimer'
import { FocusTodoHeading } from './FocusTodoHeading'
import { TodoInfoSheet } from './TodoInfoSheet'
import { useFocusSheets } from './useFocusSheets'
import { changeTodoAlert, deleteFocusTodo, saveFocusTodo, useFocusTodo } from './useFocusTodo'

const goBack = () => navigateBack(appRouter)

/** The focus page, for the todo in `?todoId=` or without one. */
export function FocusTimerPage() {
  const todoId = new URLSearchParams(useSearch()).get('todoId') ?? ''
  return todoId ? <TodoFocus key={todoId} id={todoId} /> : <FreeFocus />
}

function FreeFocus() {
  useEffect(forgetLastFocus, [])
  // When a todo's countdown ends while this page is open, the todo is removed from the countdown, so that the next
  // session isn't recorded for it.
  const isLeftOver = useCountdown(({ active, todoId }) => !active && todoId !== null)
  useEffect(() => {
    if (isLeftOver) CountdownStore.getState().clearTodoBinding()
  }, [isLeftOver])
  const { open, show, close } = useFocusSheets()
  return (
    <FocusStage title="专注" actions={{ onHistory: () => show('history') }}>
      <FocusTimer />
      <FocusHistorySheet open={open === 'history'} onClose={close} />
    </FocusStage>
  )
}

/**
 * Called when the page opens without a todo. Resets a completed countdown. If the duration was set for a todo, the
 * default duration is used again.
 */
function forgetLastFocus(): void {
  const { active, phase, mode, todoId, restart, updateTime } = CountdownStore.getState()
  if (active) return
  if (phase === 'completed') restart()
  if (todoId && mode !== 'stopwatch') updateTime(DEFAULT_FOCUS_SECONDS)
}

function TodoFocus({ id }: { id: string }) {
  const { query, todo: known, goal, keyResult, goals } = useFocusTodo(id)
  const isOnline = useOnlineStatus()
  const { open, show, close } = useFocusSheets()
  const isOnView = useIsOnView()
  return (
    <FocusStage
      title={known ? (timeTextOf(known) ?? '') : '专注'}
      actions={
        known ? { onHistory: () => show('history'), onEdit: () => show('edit'), onInfo: () => show('info') } : {}
      }
      notice={
        known &&
        !isOnline && (
          <CachedContentNotice
            description="当前离线，显示的是上次缓存的待办；完成/修改会在联网后同步"
            className="justify-center px-gutter py-2 text-balance wrap-anywhere break-keep"
          />
        )
      }
    >
      <RecordStates
        query={query}
        loading={
          <p className="m-auto grid justify-items-center gap-3 text-sm text-muted-foreground">
            <Spinner label="加载中..." />
            加载中...
          </p>
        }
        failed="待办加载失败，请稍后重试"
        offline={{ description: '当前离线，这个待办还没有缓存；联网后打开过一次，断网也能继续专注' }}
        icon={VelmorineTodo}
        gone="待办不存在"
        exit={{ label: '返回', onPress: goBack }}
      >
        {(todo) => (
          <>
            <FocusTimer
              heading={<FocusTodoHeading todo={todo} goal={goal} />}
              todo={todo}
              onChangeAlert={(settings) => void changeTodoAlert(todo, settings)}
            />
            <FocusHistorySheet open={open === 'history'} onClose={close} todoId={todo.id} known={todo.pomodoros} />
            <TodoInfoSheet open={open === 'info'} onClose={close} todo={todo} goal={goal} keyResult={keyResult} />
            <TodoFormSheet
              open={open === 'edit'}
              onClose={close}
              title="编辑待办"
              goals={goals}
              editingTodo={todo}
              onSubmit={(values) => saveFocusTodo(todo, todoPatch(values))}
              onDelete={async () => {
                await deleteFocusTodo(todo)
                // The user may have left the page while the request was running. Going back then
                // would close whichever page they are on now.
                if (isOnView.current) goBack()
              }}
            />
          </>
        )}
      </RecordStates>
    </FocusStage>
  )
}
