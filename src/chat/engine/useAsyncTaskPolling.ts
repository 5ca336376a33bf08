import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { AiApi, type AsyncTasks } from '@/services/AiApi'
import { currentChatUserId } from './history/currentChatUserId'

/** Dispatched on `window` when the user has approved a background task. Detail: `{ userId, taskId, toolName }`. */
export const APPROVED_ASYNC_TASK_EVENT = 'velmorine:approved-async-task'

export interface RunningTask {
  taskId: string
  toolName: string
}

export interface EndedTask extends RunningTask {
  hasFailed: boolean
}

const POLL_MS = 5_000

/** Polls the assistant's background tasks and calls `onTaskDone` for each one that has ended. */
export function useAsyncTaskPolling({ onTaskDone }: { onTaskDone: (task: EndedTask) => void }) {
  const awaited = useRef(new Map<string, string>())
  const [isPolling, setIsPolling] = useState(false)
  const token = apiClient.getToken()
  const [knownToken, setKnownToken] = useState(token)
  if (token !== knownToken) {
    setKnownToken(token)
    setIsPolling(false)
  }
  useEffect(() => {
    const tasks = awaited.current
    return () => tasks.clear()
  }, [token])

  const startPolling = ({ taskId, toolName }: RunningTask) => {
    if (taskId) awaited.current.set(taskId, toolName)
    setIsPolling(true)
  }

  const receive = ({ tasks: active, failedIds = [] }: AsyncTasks) => {
    const running = new Set(active.map(({ id }) => id))
    for (const [taskId, toolName] of awaited.current) {
      if (running.has(taskId)) continue
      awaited.current.delete(taskId)
      appLogger.info('[AsyncTasks] 后台任务结束', { taskId, toolName })
      onTaskDone({ taskId, toolName, hasFailed: failedIds.includes(taskId) })
    }
    for (const { id, toolName } of active) awaited.current.set(id, toolName)
    if (!active.length) setIsPolling(false)
  }

  usePolling({
    enabled: isPolling && token !== null,
    intervalMs: POLL_MS,
    resourceKey: 'ai:async-tasks',
    scopeKey: token ?? '',
    onPoll: async (signal) => {
      try {
        const answer = await AiApi.getActiveAsyncTasks(signal)
        if (!Array.isArray(answer.tasks)) throw new Error('Not a list of tasks')
        return answer
      } catch (failure) {
        appLogger.warnUnlessTransient('[AsyncTasks] 轮询异步任务失败', failure)
        throw failure
      }
    },
    onData: receive,
  })

  const onApproved = useEffectEvent((event: Event) => {
    const { userId, taskId, toolName } = (event as CustomEvent<RunningTask & { userId: string }>).detail
    if (taskId && userId === currentChatUserId()) startPolling({ taskId, toolName })
  })
  useEffect(() => {
    const listen = (event: Event) => onApproved(event)
    window.addEventListener(APPROVED_ASYNC_TASK_EVENT, listen)
    return () => window.removeEventListener(APPROVED_ASYNC_TASK_EVENT, listen)
  }, [])

  return { startPolling }
}
