import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { classifySttResult, STT_NO_SPEECH_TEXT } from '@/chat/engine/messages/speechResults'
import { tellUnheard } from '@/chat/engine/voiceMessages/tellUnheard'
import { polishVoiceTextSafely } from '@/chat/engine/voiceMessages/transcribeVoice'
import { usePageActivity } from '@/core/activity/PageActivity'
import type { VoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { earlyToast } from '@/ui/overlays/earlyToast'

export interface ComposerVoice {
  recording: VoiceRecording
  /** Brings a recording to the server, where its words are found. */
  upload: (blob: Blob, duration: number) => Promise<{ id: string }>
}

interface RecordingSession {
  mode: 'hold' | 'tap'
  isTranscribing?: boolean
  discard: () => void
}

interface ComposerRecordingOptions {
  voice?: ComposerVoice
  /** A reply streams, or files go up. */
  isBusy: boolean
  appendText: (text: string) => void
  onStart: () => void
}

const RECOGNITION_FAILED = '语音识别失败，请重试'

async function findWords({ blob, duration }: VoiceRecordingResult, upload: ComposerVoice['upload']) {
  const { id } = await upload(blob, duration)
  const heard = await AiApi.speechToText({ audioFileId: id, language: 'zh' })
  const result = classifySttResult(heard)
  return { result, text: result === 'ok' ? await polishVoiceTextSafely(heard.text!.trim()) : '' }
}

/** One recording of the composer, from the press to what becomes of it. */
export function useComposerRecording({ voice, isBusy, appendText, onStart }: ComposerRecordingOptions) {
  const [session, setSession] = useState<RecordingSession | null>(null)
  /** What a slow answer compares itself with. */
  const present = useRef<RecordingSession | null>(null)
  const put = (next: RecordingSession | null) => {
    present.current = next
    setSession(next)
  }
  const { pageActive, segmentActive, visible } = usePageActivity()
  // A glance at another tab or a dark screen must not cost what was said: only leaving this place does.
  const canGoOn = voice !== undefined && pageActive && segmentActive
  const canStart = canGoOn && visible && !isBusy && !session

  const cancel = () => {
    const ended = present.current
    if (!ended) return
    put(null)
    ended.discard()
  }
  const cancelNow = useEffectEvent(cancel)
  useEffect(() => (canGoOn ? undefined : cancelNow()), [canGoOn])
  useEffect(() => () => cancelNow(), [])

  // The microphone may go by itself; what it has heard is sent.
  const isRecording = voice?.recording.isRecording
  const recordingEnded = useEffectEvent(() => {
    if (voice && !present.current?.isTranscribing) put(null)
  })
  useEffect(() => (isRecording ? () => recordingEnded() : undefined), [isRecording])

  const start = async (mode: RecordingSession['mode']) => {
    if (!canStart || present.current) return
    onStart()
    const { startRecording, stopRecording } = voice.recording
    const started: RecordingSession = { mode, discard: () => stopRecording(true) }
    put(started)
    if (!(await startRecording()) && present.current === started) put(null)
  }
  const send = () => {
    if (!present.current || present.current.isTranscribing) return
    if (!voice?.recording.isRecording || isBusy) return cancel()
    put(null)
    voice.recording.stopRecording(false)
  }
  const transcribe = () => {
    if (!voice?.recording.isRecording || !present.current || present.current.isTranscribing) return
    const started: RecordingSession = { ...present.current, isTranscribing: true }
    put(started)
    voice.recording.stopRecording(false, (recording) => {
      if (recording) return void write(recording, started)
      if (present.current !== started) return
      earlyToast.message('录音时间太短，请重试')
      put(null)
    })
  }
  /** Writes what was heard into the field. A recording that didn't get there can be sent again. */
  const write = async (recording: VoiceRecordingResult, started: RecordingSession) => {
    const isCurrent = () => present.current === started
    URL.revokeObjectURL(recording.url)
    try {
      const { result, text } = await findWords(recording, voice!.upload)
      if (!isCurrent()) return
      if (result === 'ok') appendText(text)
      else if (result === 'no_content') earlyToast.info(STT_NO_SPEECH_TEXT)
      else earlyToast.error(RECOGNITION_FAILED)
    } catch (failure) {
      if (isCurrent()) tellUnheard(failure, RECOGNITION_FAILED, () => again(recording))
    }
    if (isCurrent()) put(null)
  }
  const again = (recording: VoiceRecordingResult) => {
    if (present.current) return
    const started: RecordingSession = { mode: 'tap', isTranscribing: true, discard: () => undefined }
    put(started)
    void write(recording, started)
  }
  return { session, canStart, start, cancel, send, transcribe }
}
