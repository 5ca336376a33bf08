import { useState } from 'react'

/** Calls `reset` at the moment of opening, while drawing: the sheet never shows what was chosen last time. */
export function useResetOnOpen(open: boolean, reset: () => void): void {
  const [wasOpen, setWasOpen] = useState(false)
  if (open === wasOpen) return
  setWasOpen(open)
  if (open) reset()
}
