import { useState } from 'react'
import { toast } from 'sonner'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { isLocalId } from '@/core/storage/localIds'
import { runExclusive } from '@/core/storage/runExclusive'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { moveOnto } from '@/ui/lists/SortableList'
import { reapplyMove } from '../../reapplyMove'
import { changeGoalList, GOAL_LIST } from '../data/goalCaches'
import { sortByIds } from './sortByIds'
import { useGoalDiscovery } from './useGoalDiscovery'

const NO_GOALS: Goal[] = []

const isInProgress = ({ completedDate, isActive }: Goal): boolean => !completedDate && isActive !== false

/** All goals in the user's own order. */
export function useActionGoals() {
  const { data: loaded = NO_GOALS, isInitialLoading, error, refresh, source } = useLocalFirstQuery(GOAL_LIST)
  const [order, setOrder] = useState<readonly string[]>()
  const goals = order ? sortByIds(loaded, order) : loaded
  const refreshNow = () => void refresh({ force: true })
  const isOnView = useIsOnView()
  const { discovering, handleGoalDiscovery } = useGoalDiscovery({
    onQueued: (jobId) => {
      const openTask = () => appRouter.push(`/tasks/detail?id=${encodeURIComponent(jobId)}`)
      if (isOnView.current) openTask()
      else toast.success('目标洞察已开始', { action: { label: '查看', onClick: openTask } })
    },
    onError: (failure) => {
      appLogger.error('[ActionHub] Goal discovery error', { error: failure.message })
      toast.error('目标洞察失败', { description: messageOf(failure, '请稍后重试') })
    },
  })

  const moveGoal = async (id: string, onto: string) => {
    const before = goals.map((goal) => goal.id)
    const ids = moveOnto(before, id, onto)
    setOrder(ids)
    // Also sorts the cached list. Otherwise the next visit would begin with the old order.
    void changeGoalList((known) => sortByIds(known, ids))
    try {
      // Only one move is sent at a time. It is applied to the server's current order, so that it doesn't undo how
      // another device has sorted the goals meanwhile.
      await runExclusive('goal-order', async () => {
        const known = (await GoalsApi.getAll()).map((goal) => goal.id)
        // The server doesn't know a goal that isn't synced yet, so its position isn't sent. The server gets it the next
        // time the user sorts the goals.
        const items = reapplyMove(known, ids, id).map((each, at) => ({ id: each, order: at }))
        await GoalsApi.reorder(items.filter((item) => !isLocalId(item.id)))
      })
      // The list is loaded again, because an earlier response may have brought back the old order. Then `order` is
      // removed. Otherwise it would hide how other devices sort the goals.
      await refresh({ force: true })
    } catch (failure) {
      appLogger.error('[Goals] reorder failed', { error: failureText(failure) })
      toast.error(outcomeText(failure, '顺序没有保存，请稍后重试'))
      await changeGoalList((known) => sortByIds(known, before))
    }
    setOrder((latest) => (latest === ids ? undefined : latest))
  }
  return {
    goals,
    activeCount: goals.filter(isInProgress).length,
    completedCount: goals.filter(({ completedDate }) => completedDate).length,
    isLoading: isInitialLoading,
    loadError: source === 'none' && !!error,
    retryLoad: refreshNow,
    moveGoal,
    discovering,
    handleStartDiscovery: () => void handleGoalDiscovery(),
  }
}
