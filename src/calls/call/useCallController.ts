import { useEffect, useRef } from 'react'
import { startCall, type RunningCall } from './startCall'

/** Starts a call that lasts as long as the component is mounted. */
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
