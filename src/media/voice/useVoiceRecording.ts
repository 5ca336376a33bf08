import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { VoiceCapture, type OnRecording, type VoiceRecordingResult } from './VoiceCapture'

interface VoiceRecordingOptions {
  onAudioReady: (recording: VoiceRecordingResult) => void
  /** When the screen is left during a recording, `onAudioReady` gets what was recorded. By default, it is discarded. */
  keepsLast?: boolean
}

/** Voice recording for one screen. Recordings go to `onAudioReady`, unless `stopRecording` gets an `onResult`. */
export function useVoiceRecording({ onAudioReady, keepsLast }: VoiceRecordingOptions) {
  const receive = useEffectEvent(onAudioReady)
  const [capture] = useState(() => new VoiceCapture())
  useEffect(() => capture.connect((recording) => receive(recording), keepsLast), [capture, keepsLast])
  return {
    ...useStore(capture.state),
    startRecording: () => capture.start(),
    stopRecording: (discard: boolean, onResult?: OnRecording) => capture.stop(discard, onResult),
  }
}

export type VoiceRecording = ReturnType<typeof useVoiceRecording>
