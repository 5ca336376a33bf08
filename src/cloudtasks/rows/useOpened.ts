import { useState } from 'react'

/**
 * The sheet that is open over a pane that stays mounted. It closes when the pane is left, and a late answer opens none:
 * React would keep the state, and show the sheet again, empty, when the user comes back.
 */
export function useOpened<Value>(isActive: boolean) {
  const [opened, setOpened] = useState<Value>()
  if (!isActive && opened !== undefined) setOpened(undefined)
  return [isActive ? opened : undefined, setOpened] as const
}
