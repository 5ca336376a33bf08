import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { createCompanionFeedback } from '@/companion/companionCues'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import { HabitsApi } from '@/services/HabitsApi'

/** What a tick brought, in words. */
function outcomeOf(date: string, today: string, creditReward = 0): string {
  if (date < today) return '补卡成功'
  return creditReward > 0 ? `打卡成功，积分 +${creditReward}` : '打卡成功'
}

interface Answers {
  /** When the habits and their days were answered last. */
  listAt: number | null
  recordsAt: number | null
  reload: () => unknown
}

/** Sets a habit's tick for a day or takes it back, one at a time for the whole page. */
export function useHabitTicks(today: string, { listAt, recordsAt, reload }: Answers) {
  const isRunning = useRef(false)
  const [latest, setLatest] = useState<{ id: string; isRunning: boolean; listAt?: unknown; recordsAt?: unknown }>()

  const toggle = async (habitId: string, date: string, isTicked: boolean): Promise<void> => {
    if (isRunning.current) return
    isRunning.current = true
    setLatest({ id: habitId, isRunning: true })
    const tellCompanion = createCompanionFeedback('assistant')
    // The server knows the user's day better than this device; but just after midnight the page still shows the old one.
    const otherDay = date === toLocalDateKey() ? undefined : date
    try {
      if (isTicked) {
        await HabitsApi.uncheck(habitId, otherDay)
        toast.success('已取消打卡')
      } else {
        const { creditReward } = await HabitsApi.checkIn(habitId, { date: otherDay })
        if (!otherDay) tellCompanion('celebrate')
        toast.success(outcomeOf(date, today, creditReward))
      }
    } catch (failure) {
      appLogger.error('[Habits] toggle failed', { error: failureText(failure) })
      const message = messageOf(failure, '操作失败')
      // Set on another device, or by this very press, which the browser has repeated over a broken link.
      if (message.includes('已打卡')) toast.success(message)
      else toast.error(message)
      // The answer may have been lost on its way, and the tick be set.
      reload()
    }
    isRunning.current = false
    setLatest({ id: habitId, isRunning: false, listAt, recordsAt })
  }
  // Until the page shows what has come of it, a second press would undo it by mistake.
  const isSeen = latest?.isRunning === false && latest.listAt !== listAt && latest.recordsAt !== recordsAt
  return { tickingId: isSeen ? undefined : latest?.id, toggle }
}
