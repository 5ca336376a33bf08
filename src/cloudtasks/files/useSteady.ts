import { useState } from 'react'
import { hasExpired } from '@/media/hasExpired'
import { isSameContent } from '../sameContent'

/** The answer that stands, until another says something else or its addresses run out. */
export function useSteady<Answer>(answer: Answer, urlOf: (answer: Answer) => string | undefined): Answer {
  const [held, setHeld] = useState(answer)
  const isSame = held === answer || (isSameContent(held, answer) && !hasExpired(urlOf(held) ?? ''))
  if (!isSame) setHeld(answer)
  return isSame ? held : answer
}
