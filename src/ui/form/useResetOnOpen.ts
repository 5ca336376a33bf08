import { useState } from 'react'

/**
 * Calls `reset` during the render in which `open` becomes true, so that the sheet never shows the previous selection.
 */
export function useResetOnOpen(open: boolean, reset: () => void): void {
  const [wasOpen, setWasOpen] = useState(false)
  if (open === wasOpen) return
  setWasOpen(open)
  if (open) reset()
}
