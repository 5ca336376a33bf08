import { useState } from 'react'
import { isSignedUrlExpired } from '@/media/isSignedUrlExpired'
import { isSameContent } from '../sameContent'

/**
 * Returns the earlier response as long as a new one has the same content, and the earlier file URLs haven't expired.
 * Each response has new signed URLs, so otherwise all pictures would be loaded again.
 */
export function useStableContent<Answer>(answer: Answer, urlOf: (answer: Answer) => string | undefined): Answer {
  const [held, setHeld] = useState(answer)
  const isSame = held === answer || (isSameContent(held, answer) && !isSignedUrlExpired(urlOf(held) ?? ''))
  if (!isSame) setHeld(answer)
  return isSame ? held : answer
}
