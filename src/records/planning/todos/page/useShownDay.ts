import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'

/**
 * Returns `day`, but keeps the old one while the user is writing. Otherwise a text begun before midnight would be saved
 * for the next day.
 */
export function useKeptDay(day: string, isWriting: boolean): string {
  const [kept, setKept] = useState(day)
  if (!isWriting && kept !== day) setKept(day)
  return isWriting ? kept : day
}

/** The day whose todos are shown. Until the user selects another day it is today, also after midnight. */
export function useShownDay(isWriting: boolean) {
  const today = useToday()
  const open = useKeptDay(today, isWriting)
  const [chosen, setChosen] = useState<{ day: string; isAhead: boolean }>()
  // The selected future day has come, perhaps while the device was asleep. From now on the view follows today again.
  if (chosen?.isAhead && chosen.day <= open) setChosen(undefined)
  return {
    today,
    date: chosen?.day ?? open,
    setDate: (day: string) => setChosen(day === open ? undefined : { day, isAhead: day > open }),
  }
}
