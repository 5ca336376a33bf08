import { useEffect } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { sendAllGroupVoices } from './groupVoices'

/** Sends what waits for any group, whichever page is open. Draws nothing. */
export function GroupVoiceSender() {
  useEffect(() => {
    void sendAllGroupVoices()
    return whenServerReturns(() => void sendAllGroupVoices())
  }, [])
  return null
}
