import { useLayoutEffect, useRef } from 'react'
import { toast } from 'sonner'
import { isNotFound } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { changedFields } from '@/services/changedFields'
import { TodosApi, type Todo, type TodoPatch } from '@/services/TodosApi'
import { changeTodos } from '../../todos/data/todoLists'
import { useGoals } from '../../todos/data/useTodos'
import { toCountdownSession, type AlertSettings, type CountdownState } from '../countdownRules'
import { CountdownStore, useCountdown } from '../CountdownStore'
import { FOCUS_TODO_SCHEMA, focusTodo, type FocusTodo } from '../focusTodo'

/** Loads the todo of the focus page with its goal, and sets up the countdown for it as soon as it is known. */
export function useFocusTodo(id: string) {
  const asked = useLocalFirstQuery(focusTodo(id))
  const isCountingDown = useCountdown((countdown) => isCountdownOf(countdown, id, asked.data))
  // A deleted todo is still shown from the cache while its countdown runs, so that the user can stop the countdown.
  const query = isNotFound(asked.error) && !isCountingDown ? { ...asked, data: undefined } : asked
  const { data, source } = query
  const { goals } = useGoals()

  // The cached todo sets up the countdown at once. The server's response sets it up again only if the todo's settings
  // differ. Otherwise it would undo what the user has chosen meanwhile.
  const isSettled = useRef(false)
  const boundAs = useRef('')
  // A layout effect runs before the user can press start. With an ordinary effect, the user could start a countdown
  // without a todo, and setting up the todo would end it.
  useLayoutEffect(() => {
    if (!data || isSettled.current) return
    isSettled.current = source === 'network' || !networkStatusMonitor.canRequest()
    const settings = JSON.stringify(toCountdownSession(data))
    if (settings !== boundAs.current) bindCountdown(id, data)
    boundAs.current = settings
  }, [id, data, source])

  // The list of goals comes first, because it also has the changes made offline.
  const listed = goals.find(({ id: goalId }) => goalId === data?.goalId)
  const goal = (data?.goalId && (listed ?? data.goal)) || undefined
  const keyResult = listed?.keyResults.find((each) => each.id === data?.keyResultId) ?? data?.keyResult ?? undefined
  return { query, todo: data, goal, keyResult, goals }
}

/**
 * Whether a countdown for the todo is running. A todo created offline gets a new id when it is synced, so the countdown
 * may know it by either id.
 */
const isCountdownOf = ({ active, todoId }: CountdownState, openedId: string, todo: Todo | undefined): boolean =>
  active && (todoId === openedId || todoId === todo?.id)

function bindCountdown(openedId: string, todo: Todo): void {
  const countdown = CountdownStore.getState()
  if (!isCountdownOf(countdown, openedId, todo)) countdown.setSession(toCountdownSession(todo))
}

interface Failure {
  log: string
  notice: string
  offline: string
}

async function show(todo: FocusTodo, part: Partial<FocusTodo>): Promise<void> {
  const { key } = focusTodo(todo.id)
  const known = await readQueryCache<FocusTodo>(key, { schema: FOCUS_TODO_SCHEMA })
  await writeLocalFirstAndNotify(key, { ...(known?.payload ?? todo), ...part }, { schema: FOCUS_TODO_SCHEMA })
}

/**
 * Changes the todo at once, here and in every list that shows it. If the request fails, the change is undone, the user
 * sees a message, and the error is thrown again.
 */
async function change(todo: FocusTodo, patch: TodoPatch, failure: Failure): Promise<void> {
  const shown = show(todo, patch as Partial<FocusTodo>)
  try {
    const answer = await changeTodos([{ before: todo, after: { ...todo, ...patch } }], () =>
      TodosApi.update(todo.goalId, todo.id, patch),
    )
    await shown
    if (answer.goalId !== todo.goalId) await show(todo, { goalId: answer.goalId, goal: null, keyResult: null })
    if (!networkStatusMonitor.canRequest()) toast.success('已离线，联网后同步')
  } catch (error) {
    await shown
    await show(todo, Object.fromEntries(Object.keys(patch).map((field) => [field, todo[field as keyof FocusTodo]])))
    appLogger.error(`[Focus] ${failure.log}`, { error: failureText(error) })
    toast.error(networkStatusMonitor.canRequest() ? failure.notice : failure.offline)
    throw error
  }
}

export async function toggleFocusTodo(todo: Todo): Promise<void> {
  const failure = {
    log: '切换完成状态失败',
    notice: '更新失败，请重试',
    offline: '当前离线，完成状态未能保存，联网后可重试',
  }
  await change(todo, { completed: !todo.completed }, failure).catch(() => undefined)
}

export async function changeTodoAlert(todo: Todo, settings: Partial<AlertSettings>): Promise<void> {
  const failure = {
    log: '更新待办提醒设置失败',
    notice: '设置更新失败',
    offline: '当前离线，提醒设置未能保存，联网后可重试',
  }
  const { todoId, updateAlertSettings } = CountdownStore.getState()
  await change(todo, settings, failure).then(
    // The countdown may belong to another todo by now.
    () => CountdownStore.getState().todoId === todoId && updateAlertSettings(settings),
    () => undefined,
  )
}

export async function saveFocusTodo(todo: Todo, patch: TodoPatch): Promise<void> {
  const failure = { log: '更新待办失败', notice: '更新失败', offline: '当前离线，修改未能保存，联网后可重试' }
  const changes = changedFields(todo, patch)
  if (Object.keys(changes).length) await change(todo, changes, failure)
}

export async function deleteFocusTodo(todo: Todo): Promise<void> {
  try {
    await changeTodos([{ before: todo }], () => TodosApi.delete(todo.goalId, todo.id))
  } catch (error) {
    appLogger.error('[Focus] 删除待办失败', { error: failureText(error) })
    toast.error('删除失败')
    throw error
  }
  CountdownStore.getState().stop()
}
