import { useState } from 'react'

/**
 * The state of a sheet in a pane that stays mounted while the user is on another page. Leaving the pane closes the
 * sheet, and a late response can't open it while the user is away. Otherwise the sheet would be open when the user
 * comes back.
 */
export function useSheetState<Value>(isActive: boolean) {
  const [opened, setOpened] = useState<Value>()
  if (!isActive && opened !== undefined) setOpened(undefined)
  return [isActive ? opened : undefined, setOpened] as const
}
