import { useEffect, useState } from 'react'
import { registerSpeaker, clearCompanionSpeech, useCompanionCues } from '../companionCues'

const LEAVING_MS = 180

/** The text of the companion's speech bubble. A newer text replaces the older one in the same bubble. */
export function useSpeech(isVisible: boolean) {
  const speech = useCompanionCues((store) => (isVisible ? store.speech : null))
  const [leavingId, setLeavingId] = useState<number>()
  useEffect(() => (isVisible ? registerSpeaker() : undefined), [isVisible])
  useEffect(() => {
    if (!speech) return undefined
    const { id, durationMs } = speech
    const leaving = setTimeout(() => setLeavingId(id), durationMs)
    const gone = setTimeout(() => clearCompanionSpeech(id), durationMs + LEAVING_MS)
    return () => {
      clearTimeout(leaving)
      clearTimeout(gone)
    }
  }, [speech])
  return speech && { ...speech, isLeaving: leavingId === speech.id }
}
