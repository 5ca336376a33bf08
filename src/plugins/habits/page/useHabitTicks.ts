import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { createCompanionFeedback } from '@/companion/companionCues'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import { HabitsApi } from '@/services/HabitsApi'

/** The success message of a check-in. */
function outcomeOf(date: string, today: string, creditReward = 0): string {
  if (date < today) return '补卡成功'
  return creditReward > 0 ? `打卡成功，积分 +${creditReward}` : '打卡成功'
}

interface Answers {
  /** When the habits were last loaded. */
  listAt: number | null
  recordsAt: number | null
  reload: () => unknown
}

/** Adds or removes a habit's check-in for a day. Only one request runs at a time for the whole page. */
export function useHabitTicks(today: string, { listAt, recordsAt, reload }: Answers) {
  const isRunning = useRef(false)
  const [latest, setLatest] = useState<{ id: string; isRunning: boolean; listAt?: unknown; recordsAt?: unknown }>()

  const toggle = async (habitId: string, date: string, isTicked: boolean): Promise<void> => {
    if (isRunning.current) return
    isRunning.current = true
    setLatest({ id: habitId, isRunning: true })
    const tellCompanion = createCompanionFeedback('assistant')
    // For today no date is sent, because the server knows the day in the account's time zone. But just after midnight
    // the page may still show yesterday, and then that date is sent.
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
      // The habit is already checked in, by another device or because the browser has sent this request twice. For the
      // user this is a success.
      if (message.includes('已打卡')) toast.success(message)
      else toast.error(message)
      // The request may have succeeded although its response was lost, so the page reloads its data.
      reload()
    }
    isRunning.current = false
    setLatest({ id: habitId, isRunning: false, listAt, recordsAt })
  }
  // Check-ins are blocked until the page shows the result. Otherwise a second click would undo the check-in by mistake.
  const isSeen = latest?.isRunning === false && latest.listAt !== listAt && latest.recordsAt !== recordsAt
  return { tickingId: isSeen ? undefined : latest?.id, toggle }
}
