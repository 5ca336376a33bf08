import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { VoiceCapture, type OnRecording, type VoiceRecordingResult } from './VoiceCapture'

/** Voice recording for one screen. Recordings go to `onAudioReady`, unless `stopRecording` gets an `onResult`. */
export function useVoiceRecording({ onAudioReady }: { onAudioReady: (recording: VoiceRecordingResult) => void }) {
  const receive = useEffectEvent(onAudioReady)
  const [capture] = useState(() => new VoiceCapture())
  useEffect(() => capture.connect((recording) => receive(recording)), [capture])
  return {
    ...useStore(capture.state),
    startRecording: () => capture.start(),
    stopRecording: (discard: boolean, onResult?: OnRecording) => capture.stop(discard, onResult),
  }
}

export type VoiceRecording = ReturnType<typeof useVoiceRecording>
