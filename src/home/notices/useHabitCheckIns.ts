import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { showCompanionSpeech } from '@/companion/companionCues'
import { isTransportFailure } from '@/core/http/transportFailure'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { useHabits } from '@/plugins/habits/useHabits'
import { HabitsApi } from '@/services/HabitsApi'

export interface ReminderHabit {
  id: string
  name: string
  icon?: string
}

const FRESH_MS = 86_400_000
/** If the device's clock is slow, a new reminder seems to come from the future. Up to this difference is accepted. */
const AHEAD_MS = 300_000

function isFreshReminder(createdAt: string | undefined): boolean {
  const age = Date.now() - Date.parse(createdAt ?? '')
  return age >= -AHEAD_MS && age <= FRESH_MS
}

/** The habits of a reminder as they are now, and which of them are checked in today. Also checks them in. */
export function useHabitCheckIns(habits: readonly ReminderHabit[], createdAt?: string) {
  const isFresh = isFreshReminder(createdAt)
  const isAsking = isFresh && habits.length > 0
  const { query, habits: known = [] } = useHabits(isAsking)
  const { savedAt, refresh, source } = query
  const current = habits.map((habit) => {
    const found = known.find(({ id }) => id === habit.id)
    // Only the server's answer shows that a habit was deleted. An old copy on the device may lack a new habit.
    return { ...habit, ...found, isDeleted: !found && source === 'network' }
  })
  // The habits that the user has checked in here since the list was loaded. When it is loaded again, only the list
  // counts, because a check-in may have been undone on another device.
  const [own, setOwn] = useState<{ ids: readonly string[]; savedAt: number | null }>({ ids: [], savedAt: null })
  const ownIds = own.savedAt === savedAt ? own.ids : []
  const checked = new Set([...known.filter(({ todayChecked }) => todayChecked).map(({ id }) => id), ...ownIds])
  const [checkingId, setCheckingId] = useState<string>()
  const isRunning = useRef(false)
  const add = (id: string) => setOwn({ ids: [...ownIds, id], savedAt })

  const checkIn = async (id: string) => {
    if (!isFresh || isRunning.current) return
    isRunning.current = true
    setCheckingId(id)
    try {
      const { creditReward = 0 } = await HabitsApi.checkIn(id)
      add(id)
      const done = creditReward > 0 ? `打卡成功，获得 ${creditReward} 积分` : '打卡成功'
      if (!showCompanionSpeech(done)) toast.success(done)
    } catch (failure) {
      const message = isTransportFailure(failure) ? '打卡失败，请检查网络后重试' : messageOf(failure, '打卡失败')
      appLogger.warnUnlessTransient('[HabitReminder] check-in failed', failure)
      if (message.includes('已打卡')) add(id)
      else toast.error(message)
      // Loads the habits again: the check-in may have been saved although the response was lost.
      void refresh({ force: true })
    } finally {
      isRunning.current = false
      setCheckingId(undefined)
    }
  }
  return { habits: current, isFresh, checked, checkingId, checkIn }
}
