import { useEffect, useRef } from 'react'
import { startCall, type RunningCall } from './startCall'

/** A call that lasts as long as its screen. */
export function useCallController(sessionId?: string) {
  const call = useRef<RunningCall>(undefined)
  useEffect(() => {
    const running = startCall(sessionId)
    call.current = running
    return running.leave
  }, [sessionId])
  return {
    endCall: () => call.current?.endCall(),
    toggleMute: () => call.current?.toggleMute(),
    toggleSpeaker: () => call.current?.toggleSpeaker(),
  }
}
