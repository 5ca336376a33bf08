import { useEffect } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { sendAllGroupVoices } from './groupVoices'

/** Sends waiting voice messages to all groups, whichever page is open. Renders nothing. */
export function GroupVoiceSender() {
  useEffect(() => {
    void sendAllGroupVoices()
    return whenServerReturns(() => void sendAllGroupVoices())
  }, [])
  return null
}
