import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'
import { useSearchParams } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import type { RemoteJobThread } from '@/services/RemoteJobsApi'
import { readQuickTasks } from '../quick/quickTasks'
import type { TaskRequirement } from '../sending/sendToTask'

interface QuickTaskRun {
  thread: RemoteJobThread
  /**
   * Whether `thread` comes from the server. In a cached state the task may seem to accept requests although it doesn't.
   */
  isFresh: boolean
  run: (requirement: TaskRequirement) => Promise<void>
}

/** If the URL names a quick task, sends its saved request, and only once. */
export function useQuickTaskRun({ thread, isFresh, run }: QuickTaskRun): void {
  const [query] = useSearchParams()
  const id = query.get('quickTask')
  const handled = useRef<string>(undefined)
  const start = useEffectEvent(async (quickId: string) => {
    if (handled.current === quickId) return
    handled.current = quickId
    const rest = new URLSearchParams(window.location.search)
    rest.delete('quickTask')
    appRouter.replace(`${window.location.pathname}?${rest}`)
    const task = readQuickTasks().find((each) => each.id === quickId)
    const refusal = refusalOf(thread, task?.rootJobId)
    if (!task || refusal) {
      toast.error(refusal ?? '')
      return
    }
    try {
      await run({ content: task.prompt, attachments: [], skipUserMessage: false })
    } catch {
      // `run` has already shown the error.
      return
    }
    toast.success(`正在执行快捷任务「${task.title}」`)
  })
  useEffect(() => {
    if (id && isFresh) void start(id)
  }, [id, isFresh])
}

function refusalOf({ root, latest: { status } }: RemoteJobThread, rootJobId?: string): string | undefined {
  if (!rootJobId) return '快捷任务不存在或已被删除'
  if (rootJobId !== root.id) return '快捷任务与当前任务不匹配'
  if (['queued', 'claimed', 'running'].includes(status)) return '任务正在执行，完成后再用快捷任务'
  return status === 'waiting_input' ? '请先完成任务中的登录请求' : undefined
}
