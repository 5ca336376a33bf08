import { useState } from 'react'

type FocusSheet = 'history' | 'edit' | 'info'

/** Of the page's sheets one is open at a time. */
export function useFocusSheets() {
  const [open, setOpen] = useState<FocusSheet>()
  return { open, show: setOpen, close: () => setOpen(undefined) }
}
