import { useState } from 'react'
import { useToday } from '@/core/activity/useToday'

/** A day that stays while something is written for it: midnight would else file the words under the next one. */
export function useKeptDay(day: string, isWriting: boolean): string {
  const [kept, setKept] = useState(day)
  if (!isWriting && kept !== day) setKept(day)
  return isWriting ? kept : day
}

/** The day whose todos are shown. Until another one is chosen it is today, which goes on at midnight. */
export function useShownDay(isWriting: boolean) {
  const today = useToday()
  const open = useKeptDay(today, isWriting)
  const [chosen, setChosen] = useState<{ day: string; isAhead: boolean }>()
  // A day that was planned ahead has come, perhaps while the device slept: from now on today is shown, and goes on.
  if (chosen?.isAhead && chosen.day <= open) setChosen(undefined)
  return {
    today,
    date: chosen?.day ?? open,
    setDate: (day: string) => setChosen(day === open ? undefined : { day, isAhead: day > open }),
  }
}
