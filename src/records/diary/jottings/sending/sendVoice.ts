import { transcribeVoice } from '@/chat/engine/voiceMessages/transcribeVoice'
import { enqueueOfflineVoice, outboxVoiceMessage } from '@/chat/engine/voiceMessages/voiceOutbox'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { formatDurationClock } from '@/core/text/dateTexts'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { MessageApi } from '@/services/MessageApi'
import { NotesApi } from '@/services/NotesApi'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import { JOTTING_SOURCE, type Jotting, type JottingPlace } from '../list/jotting'
import type { JottingHost } from './JottingHost'

const RECOGNISING = '语音识别中...'

interface VoiceOptions extends JottingPlace {
  upload: MediaUploads['uploadVoiceRecording']
  clientId?: string
  /** For one that has waited on this device: it leaves the queue once the server has it. */
  onArrived?: () => Promise<void>
}

/** Names the queue of the recordings that belong to one list. */
export const voiceQueueKey = ({ goalId, date }: JottingPlace): string =>
  [JOTTING_SOURCE, goalId, date].filter(Boolean).join(':')

/** Brings a recording to the server as a jotting, and finds its words. True when it has arrived. */
export async function sendVoice(
  host: JottingHost,
  recording: VoiceRecordingResult,
  { upload, clientId = generateUuid(), onArrived, ...place }: VoiceOptions,
): Promise<boolean> {
  const { blob, url, duration } = recording
  const now = new Date().toISOString()
  const waiting: Jotting = {
    id: `voice-temp-${clientId}`,
    clientId,
    role: 'user',
    type: 'voice',
    source: JOTTING_SOURCE,
    content: RECOGNISING,
    voiceText: RECOGNISING,
    audioUrl: url,
    duration,
    timestamp: now,
    createdAt: now,
    sending: true,
  }
  const keepForLater = async (): Promise<boolean> => {
    const entry = onArrived ? null : await enqueueOfflineVoice(recording, voiceQueueKey(place), clientId)
    if (entry) host.list.showMessage(outboxVoiceMessage(entry), waiting.id)
    return entry !== null
  }
  if (!networkService.getStatus() && (await keepForLater())) return false
  host.list.showMessage(waiting, waiting.id)
  try {
    const { id: audioFileId, url: audioUrl } = await upload(blob, duration)
    const created = await create({ audioFileId, audioUrl, duration, clientId, ...place })
    const saved: Jotting = { ...waiting, ...(created as object), id: created.id, audioUrl, clientId, sending: false }
    const shown = { ...saved, content: RECOGNISING, voiceText: RECOGNISING }
    host.list.showMessage(shown, waiting.id)
    await onArrived?.()
    host.reportSaved(saved)
    await transcribeVoice(shown, audioFileId, (message) => host.list.showMessage(message))
    return true
  } catch (failure) {
    if (onArrived) host.list.removeMessage(waiting.id)
    else if (!shouldUseLocalFallback(failure) || !(await keepForLater())) {
      appLogger.error('[Notes] Failed to send voice message', { error: failureText(failure) })
      host.list.updateMessage(waiting.id, { sending: false, error: true, content: '发送失败', voiceText: '发送失败' })
    }
    return false
  }
}

interface VoiceFields extends JottingPlace {
  clientId: string
  audioFileId: string
  audioUrl: string
  duration: number
}

const create = ({ date, ...voice }: VoiceFields): Promise<{ id: string }> =>
  date
    ? NotesApi.createNote({ ...voice, date, hasVoice: true, voiceDuration: formatDurationClock(voice.duration) })
    : MessageApi.createVoice({ ...voice, source: JOTTING_SOURCE, clientHandledStt: true })
