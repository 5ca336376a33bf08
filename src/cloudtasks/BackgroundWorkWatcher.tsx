import { useEffect, useEffectEvent, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { useBackgroundWorkStore } from '@/chat/engine/backgroundWork'
import { useAppForeground } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { subscribeBackgroundWorkChanged } from '@/services/backgroundWorkEvents'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses } from '@/services/remoteJobStatus'

const POLL_MS = 5_000

/** Counts the user's running tasks, so that the companion can show that they are still running. */
class WorkCount {
  private asked = 0
  private answered = 0

  readonly refresh = async (): Promise<void> => {
    const request = ++this.asked
    try {
      const { jobs } = await RemoteJobsApi.list({ status: ActiveJobStatuses.join(','), limit: 20 })
      // Ignores a late response: it may miss the newest task, or belong to a user who has signed out.
      if (request < this.answered) return
      this.answered = request
      const active = jobs.filter(({ status }) => ActiveJobStatuses.includes(status))
      useBackgroundWorkStore.getState().setWork({ count: active.length, title: active[0]?.title })
    } catch (failure) {
      appLogger.warnUnlessTransient('[CompanionWork] 后台任务状态加载失败', failure)
    }
  }

  readonly end = (): void => {
    this.answered = this.asked + 1
    this.asked = this.answered
    useBackgroundWorkStore.getState().setWork({ count: 0 })
  }
}

/** Keeps the number of running tasks in `useBackgroundWorkStore` up to date. Renders nothing. */
export function BackgroundWorkWatcher() {
  const { user } = useAuth()
  const isInFront = useAppForeground()
  const [work] = useState(() => new WorkCount())
  const hasWork = useBackgroundWorkStore(({ count }) => count > 0)
  const userId = user?.id
  const refresh = useEffectEvent(() => void work.refresh())
  useEffect(() => {
    if (!userId) return undefined
    const stop = subscribeBackgroundWorkChanged(() => refresh())
    return () => {
      stop()
      work.end()
    }
  }, [userId, work])
  useEffect(() => {
    if (userId && isInFront) refresh()
  }, [userId, isInFront])
  usePolling({ enabled: !!userId && hasWork, intervalMs: POLL_MS, onPoll: work.refresh })
  return null
}
