import { useState } from 'react'
import { isSignedUrlExpired } from '@/media/isSignedUrlExpired'
import { isSameContent } from '../sameContent'

/**
 * Returns the same object while the answer's content stays the same and its file URLs haven't expired. Otherwise every
 * picture would be loaded again when its URL is signed anew.
 */
export function useStableContent<Answer>(answer: Answer, urlOf: (answer: Answer) => string | undefined): Answer {
  const [held, setHeld] = useState(answer)
  const isSame = held === answer || (isSameContent(held, answer) && !isSignedUrlExpired(urlOf(held) ?? ''))
  if (!isSame) setHeld(answer)
  return isSame ? held : answer
}
