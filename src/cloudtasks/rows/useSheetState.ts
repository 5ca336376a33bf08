import { useState } from 'react'

/**
 * The state of a sheet over a pane that stays mounted. The sheet closes when the pane is left, and a late response
 * can't open it then. Otherwise it would be open when the user comes back.
 */
export function useSheetState<Value>(isActive: boolean) {
  const [opened, setOpened] = useState<Value>()
  if (!isActive && opened !== undefined) setOpened(undefined)
  return [isActive ? opened : undefined, setOpened] as const
}
