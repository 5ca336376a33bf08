import { useState } from 'react'

/** A question that was answered fades with the words it had: what they name may be gone by then. */
export function useWordsOnView(isOpen: boolean, words: string): string {
  const [asked, setAsked] = useState(words)
  if (isOpen && asked !== words) setAsked(words)
  return isOpen ? words : asked
}
