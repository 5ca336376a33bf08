import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { showCompanionSpeech } from '@/companion/companionCues'
import { isTransportFailure } from '@/core/http/transportFailure'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { HabitsApi } from '@/services/HabitsApi'

export interface ReminderHabit {
  id: string
  name: string
  icon?: string
}

const FRESH_MS = 86_400_000
/** Clocks differ. */
const AHEAD_MS = 300_000

function isFreshReminder(createdAt: string | undefined): boolean {
  const age = Date.now() - Date.parse(createdAt ?? '')
  return age >= -AHEAD_MS && age <= FRESH_MS
}

const NONE: ReadonlySet<string> = new Set()

/** Which habits of a reminder are done today, and how to do one. */
export function useHabitCheckIns(habits: readonly ReminderHabit[], createdAt?: string) {
  const isFresh = isFreshReminder(createdAt)
  const [checked, setChecked] = useState(NONE)
  const [checkingId, setCheckingId] = useState<string>()
  const isRunning = useRef(false)
  const add = (ids: readonly string[]) => setChecked((known) => new Set([...known, ...ids]))
  const wantsState = isFresh && habits.length > 0

  useEffect(() => {
    if (!wantsState) return
    let isWanted = true
    HabitsApi.list().then(
      (all) => isWanted && add(all.filter(({ todayChecked }) => todayChecked).map(({ id }) => id)),
      (failure: unknown) => appLogger.warnUnlessTransient('[HabitReminder] 读取今日打卡状态失败', failure),
    )
    return () => {
      isWanted = false
    }
  }, [wantsState])

  const checkIn = async (id: string) => {
    if (!isFresh || isRunning.current) return
    isRunning.current = true
    setCheckingId(id)
    try {
      const { creditReward = 0 } = await HabitsApi.checkIn(id)
      add([id])
      const done = creditReward > 0 ? `打卡成功，获得 ${creditReward} 积分` : '打卡成功'
      if (!showCompanionSpeech(done)) toast.success(done)
    } catch (failure) {
      const message = isTransportFailure(failure) ? '打卡失败，请检查网络后重试' : messageOf(failure, '打卡失败')
      appLogger.warnUnlessTransient('[HabitReminder] check-in failed', failure)
      if (message.includes('已打卡')) add([id])
      else toast.error(message)
    } finally {
      isRunning.current = false
      setCheckingId(undefined)
    }
  }
  return { isFresh, checked, checkingId, checkIn }
}
