import { getStoredToken } from '@/core/http/httpCore'
import { isToolId } from '@/core/text/isToolId'
import { TodosApi } from '@/services/TodosApi'
import { DEFAULT_FOCUS_SECONDS, toCountdownSession } from './countdownRules'
import { CountdownStore } from './CountdownStore'

const isMinutes = (value: unknown): value is number | undefined =>
  value === undefined || (Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 180)

/** Lets the assistant control the countdown. Returns a message for the user, or undefined for invalid input. */
export async function controlFocus({ action, minutes }: Record<string, unknown>): Promise<string | undefined> {
  const timer = CountdownStore.getState()
  switch (action) {
    case 'start': {
      if (timer.active) return '当前有专注计时，继续或结束后再开始新的'
      if (!isMinutes(minutes)) return undefined
      const seconds = minutes === undefined ? DEFAULT_FOCUS_SECONDS : minutes * 60
      if (timer.phase === 'completed') timer.restart()
      timer.clearTodoBinding()
      timer.switchMode('free', seconds)
      timer.updateTime(seconds)
      timer.start()
      return '已开始专注'
    }
    case 'resume':
      if (timer.phase !== 'paused') return '当前没有暂停的专注计时'
      timer.start()
      return '已继续专注'
    case 'pause':
      if (timer.phase !== 'running') return '当前没有可以暂停的专注计时'
      timer.pause()
      return '已暂停专注'
    case 'stop':
      if (!timer.active) return '当前没有进行中的专注计时'
      timer.stop()
      return '已结束专注'
    default:
      return undefined
  }
}

/** Lets the assistant start a todo's countdown. Returns a message for the user, or undefined for invalid input. */
export async function startTodoFocus({ todoId, minutes }: Record<string, unknown>): Promise<string | undefined> {
  if (!isToolId(todoId, 150) || !isMinutes(minutes)) return undefined
  const token = getStoredToken()
  if (!token) return '请登录后开始待办专注'
  const busy = () => CountdownStore.getState().active && '当前有专注计时，请先结束再开始新的'
  if (busy()) return busy() || undefined
  const todo = await TodosApi.getById(todoId)
  // Another user may have signed in while the todo was being loaded.
  if (getStoredToken() !== token || todo.id !== todoId) return undefined
  if (busy()) return busy() || undefined
  const { setSession, start } = CountdownStore.getState()
  setSession({
    ...toCountdownSession(todo),
    ...(minutes && { focusMode: 'countdown', estimatedSeconds: minutes * 60 }),
  })
  start()
  return `已开始「${todo.title}」的专注`
}
