import { useEffect, useState } from 'react'

const REST_MS = 300

/** Debounces a text while the user types. An empty text is returned at once. */
export function useDebouncedText(text: string): string {
  const [settled, setSettled] = useState(text)
  if (!text && settled) setSettled('')
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), REST_MS)
    return () => clearTimeout(timer)
  }, [text])
  return text && settled
}
