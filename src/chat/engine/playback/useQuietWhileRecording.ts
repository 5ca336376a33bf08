import { useEffect } from 'react'
import { pauseSpeakers } from './speechFocus'

/** Recordings are taken as they sound: the microphone would hear the voice that reads. */
export function useQuietWhileRecording({ isRecording }: { isRecording: boolean }): void {
  useEffect(() => {
    if (isRecording) pauseSpeakers()
  }, [isRecording])
}
