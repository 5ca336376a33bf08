import { useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { UsersApi } from '@/services/UsersApi'
import type { HourRange } from './arrangeDay'

const STORAGE_KEY = 'todo-timeline-display-range'
export const WHOLE_DAY: HourRange = { startHour: 0, endHour: 24 }

export function parseDisplayRange(text: string | null): HourRange {
  const [, start, end] = /^(\d{1,2})-(\d{1,2})$/.exec(text ?? '') ?? []
  const range = { startHour: Number(start), endHour: Number(end) }
  return range.startHour < range.endHour && range.endHour <= 24 ? range : WHOLE_DAY
}

/**
 * The hours that the user wants to see. `show` keeps them on this device; `settle` saves them to the account when the
 * user has finished moving the slider.
 */
export function useDisplayRange() {
  const [range, setRange] = useState(() => parseDisplayRange(keyValueStore.read(STORAGE_KEY)))
  const show = (next: HourRange) => {
    setRange(next)
    keyValueStore.write(STORAGE_KEY, `${next.startHour}-${next.endHour}`)
  }
  const settle = ({ startHour, endHour }: HourRange) => {
    UsersApi.updateSettings({ timelineStartHour: startHour, timelineEndHour: endHour }).catch(() => undefined)
  }
  return { range, show, settle }
}
