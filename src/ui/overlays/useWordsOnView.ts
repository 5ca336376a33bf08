import { useState } from 'react'

/**
 * Keeps the text of a dialog while it fades out after closing: the record that the text mentions may already be gone.
 */
export function useWordsOnView(isOpen: boolean, words: string): string {
  const [asked, setAsked] = useState(words)
  if (isOpen && asked !== words) setAsked(words)
  return isOpen ? words : asked
}
