import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { classifySttResult, STT_NO_SPEECH_TEXT } from '@/chat/engine/messages/speechResults'
import { showTranscriptionError } from '@/chat/engine/voiceMessages/showTranscriptionError'
import { polishVoiceTextSafely } from '@/chat/engine/voiceMessages/transcribeVoice'
import { usePageActivity } from '@/core/activity/PageActivity'
import type { VoiceRecording } from '@/media/voice/useVoiceRecording'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { earlyToast } from '@/ui/overlays/earlyToast'

export interface ComposerVoice {
  recording: VoiceRecording
  /** Uploads a recording, so that the server can recognise its words. */
  upload: (blob: Blob, duration: number) => Promise<{ id: string }>
}

interface RecordingSession {
  mode: 'hold' | 'tap'
  isTranscribing?: boolean
  discard: () => void
}

interface ComposerRecordingOptions {
  voice?: ComposerVoice
  /** A reply is streaming, or files are being uploaded. */
  isBusy: boolean
  appendText: (text: string) => void
  onStart: () => void
}

const RECOGNITION_FAILED = '语音识别失败，请重试'

async function recogniseSpeech({ blob, duration }: VoiceRecordingResult, upload: ComposerVoice['upload']) {
  const { id } = await upload(blob, duration)
  const heard = await AiApi.speechToText({ audioFileId: id, language: 'zh' })
  const result = classifySttResult(heard)
  return { result, text: result === 'ok' ? await polishVoiceTextSafely(heard.text!.trim()) : '' }
}

/** The recording in the composer: starts it, then sends it, turns it into text or discards it. */
export function useComposerRecording({ voice, isBusy, appendText, onStart }: ComposerRecordingOptions) {
  const [session, setSession] = useState<RecordingSession | null>(null)
  /** The current session. If it has changed before a slow response arrives, the response is ignored. */
  const latestSession = useRef<RecordingSession | null>(null)
  const changeSession = (next: RecordingSession | null) => {
    latestSession.current = next
    setSession(next)
  }
  const { pageActive, segmentActive, visible } = usePageActivity()
  // The recording goes on while another browser tab is shown or the screen is off. Only leaving this page discards it.
  const canGoOn = voice !== undefined && pageActive && segmentActive
  const canStart = canGoOn && visible && !isBusy && !session

  const cancel = () => {
    const ended = latestSession.current
    if (!ended) return
    changeSession(null)
    ended.discard()
  }
  const leave = useEffectEvent(() => {
    if (latestSession.current) earlyToast.info('你离开了页面，录音没有保留')
    cancel()
  })
  useEffect(() => (canGoOn ? undefined : leave()), [canGoOn])
  useEffect(() => () => leave(), [])

  // The recording may end by itself, for example when the microphone is unplugged. `useVoiceRecording` then passes it
  // on to be sent, so only the session has to end here.
  const isRecording = voice?.recording.isRecording
  const recordingEnded = useEffectEvent(() => {
    if (voice && !latestSession.current?.isTranscribing) changeSession(null)
  })
  useEffect(() => (isRecording ? () => recordingEnded() : undefined), [isRecording])

  const start = async (mode: RecordingSession['mode']) => {
    if (!canStart || latestSession.current) return
    onStart()
    const { startRecording, stopRecording } = voice.recording
    const started: RecordingSession = { mode, discard: () => stopRecording(true) }
    changeSession(started)
    if (!(await startRecording()) && latestSession.current === started) changeSession(null)
  }
  const send = () => {
    if (!latestSession.current || latestSession.current.isTranscribing) return
    if (!voice?.recording.isRecording || isBusy) return cancel()
    changeSession(null)
    voice.recording.stopRecording(false)
  }
  const transcribe = () => {
    if (!voice?.recording.isRecording || !latestSession.current || latestSession.current.isTranscribing) return
    const started: RecordingSession = { ...latestSession.current, isTranscribing: true }
    changeSession(started)
    voice.recording.stopRecording(false, (recording) => {
      if (recording) return void addRecognisedText(recording, started)
      if (latestSession.current !== started) return
      earlyToast.message('录音时间太短，请重试')
      changeSession(null)
    })
  }
  /** Adds the words of the recording to the text in the field. If that fails, the user can try again. */
  const addRecognisedText = async (recording: VoiceRecordingResult, started: RecordingSession) => {
    const isCurrent = () => latestSession.current === started
    URL.revokeObjectURL(recording.url)
    try {
      const { result, text } = await recogniseSpeech(recording, voice!.upload)
      if (!isCurrent()) return
      if (result === 'ok') appendText(text)
      else if (result === 'no_content') earlyToast.info(STT_NO_SPEECH_TEXT)
      else earlyToast.error(RECOGNITION_FAILED)
    } catch (failure) {
      if (isCurrent()) showTranscriptionError(failure, RECOGNITION_FAILED, () => retry(recording))
    }
    if (isCurrent()) changeSession(null)
  }
  const retry = (recording: VoiceRecordingResult) => {
    if (latestSession.current) return
    const started: RecordingSession = { mode: 'tap', isTranscribing: true, discard: () => undefined }
    changeSession(started)
    void addRecognisedText(recording, started)
  }
  return { session, canStart, start, cancel, send, transcribe }
}
