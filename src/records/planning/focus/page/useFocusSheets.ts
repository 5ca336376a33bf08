import { useState } from 'react'

type FocusSheet = 'history' | 'edit' | 'info'

/** Which sheet of the focus page is open. Only one can be open at a time. */
export function useFocusSheets() {
  const [open, setOpen] = useState<FocusSheet>()
  return { open, show: setOpen, close: () => setOpen(undefined) }
}
