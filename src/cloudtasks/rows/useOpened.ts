import { useState } from 'react'

/**
 * What is open over a place that stays mounted. It ends when the place is left, and a late answer opens nothing there:
 * coming back, the user finds no sheet that nobody has asked for.
 */
export function useOpened<Value>(isActive: boolean) {
  const [opened, setOpened] = useState<Value>()
  if (!isActive && opened !== undefined) setOpened(undefined)
  return [isActive ? opened : undefined, setOpened] as const
}
