/*
 * Runs the claim of a task's reward, from the click to the result. A task with several reward
 * options first opens a choice, and one without is claimed at once; both paths end in the same
 * request. Its answer closes the choice, opens the reward dialog or reports a forfeited reward,
 * and may announce a level-up later.
 */
import { useState } from 'react'
import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getDataOwner } from '@/localdata/currentUser'
import { SystemApi, type RewardOption, type SystemTask, type TaskClaimReward } from '@/services/SystemApi'
import { useIsMounted } from '@/ui/useIsMounted'
import { giftOf, skillNames, useLevelUpGiftStore } from '../template/useLevelUpGiftStore'

const PROMOTION_AFTER_MS = 1_600

export interface RewardChoice {
  taskId: string
  taskTitle: string
  options: readonly RewardOption[]
}

/** The steps from clicking "领奖" to the dialog that shows the reward. */
export function useTaskClaimFlow(tasks: readonly SystemTask[]) {
  const [claimingId, setClaimingId] = useState<string | null>(null)
  const [rewardChoice, setRewardChoice] = useState<RewardChoice | null>(null)
  const [rewardDialog, setRewardDialog] = useState<{ reward: TaskClaimReward; taskTitle: string } | null>(null)
  const isMounted = useIsMounted()

  const claim = async (taskId: string, optionId?: string) => {
    // Ignores a further click while a claim is running, including one on another task.
    if (claimingId) return
    setClaimingId(taskId)
    try {
      const { reward } = await SystemApi.claimTask(taskId, optionId)
      // Runs only after a success, so that after a failure the choice stays open for another
      // attempt.
      setRewardChoice(null)
      // A reward without coins, growth or a booster would leave the dialog with nothing to show.
      const isWorthShowing = reward.coins > 0 || (reward.growth ?? 0) > 0 || reward.rewardType === 'booster'
      if (reward.forfeited) toast.error('任务已超时，奖励已作废')
      else if (isWorthShowing && isMounted())
        setRewardDialog({ reward, taskTitle: tasks.find(({ id }) => id === taskId)?.title ?? '' })
      promote(reward)
    } catch (failure) {
      appLogger.warn('[System] 领取任务奖励失败', { error: failureText(failure) })
      toast.error(outcomeText(failure, '领取失败，请稍后重试'))
    }
    setClaimingId(null)
  }
  return {
    claimingId,
    rewardChoice,
    rewardDialog,
    claim,
    closeChoice: () => setRewardChoice(null),
    closeReward: () => setRewardDialog(null),
    handleClaim: (taskId: string) => {
      const task = tasks.find(({ id }) => id === taskId)
      if (task?.rewardOptions?.length) setRewardChoice({ taskId, taskTitle: task.title, options: task.rewardOptions })
      else void claim(taskId)
    },
  }
}

/** Shows a level-up that came with the reward. It is delayed, so that the user sees the reward first. */
function promote(reward: TaskClaimReward): void {
  const gift = giftOf(reward)
  const { showGift } = useLevelUpGiftStore.getState()
  // Remembered now and compared when the timer fires, so that a gift doesn't appear for another
  // user who has signed in meanwhile.
  const owner = getDataOwner()
  if (gift)
    setTimeout(() => {
      if (getDataOwner() === owner) showGift(gift)
    }, PROMOTION_AFTER_MS)
  // Skipped when the reward has a level-up gift, so the skills aren't announced by a toast as
  // well.
  if (reward.unlockedSkills?.length && !reward.levelUpGift)
    toast.success(`解锁新技能：${skillNames(reward.unlockedSkills)}`)
}
