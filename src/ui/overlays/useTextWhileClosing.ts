import { useState } from 'react'

/** Keeps the text of a dialog while it fades out after closing: the record that the text mentions may already be gone. */
export function useTextWhileClosing(isOpen: boolean, text: string): string {
  const [lastShown, setLastShown] = useState(text)
  if (isOpen && lastShown !== text) setLastShown(text)
  return isOpen ? text : lastShown
}
