import { transcribeVoice } from '@/chat/engine/voiceMessages/transcribeVoice'
import { formatDurationClock } from '@/core/text/dateTexts'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import type { Jotting, JottingPlace } from '../list/jotting'
import { deliverParcels } from './deliverParcels'
import type { JottingHost } from './JottingHost'
import type { Parcel } from './Parcel'
import { waitingFields } from './waitingFields'

const RECOGNISING = { content: '语音识别中...', voiceText: '语音识别中...' }

/** Sends a recording as a jotting, and then has it transcribed. */
export async function sendVoice(
  host: JottingHost,
  recording: VoiceRecordingResult,
  { uploads, ...place }: JottingPlace & { uploads: MediaUploads },
): Promise<void> {
  const [delivery] = await deliverParcels(host, [voiceParcel(recording, uploads)], place)
  const jotting = delivery?.jotting
  if (!jotting) return
  const shown: Jotting = { ...jotting, ...RECOGNISING }
  host.list.showMessage(shown)
  URL.revokeObjectURL(recording.url)
  let heard: string | undefined = RECOGNISING.content
  // If the jotting was deleted meanwhile, `updateMessage` does nothing.
  await transcribeVoice(shown, jotting.audioFileId!, (message) => {
    const content = host.list.find(message.id)?.content
    // If the text is not the one that was transcribed before, the user has edited it, so it is kept.
    if (content && content !== heard) return
    heard = message.content
    host.list.updateMessage(message.id, message)
  })
}

function voiceParcel({ blob, url, duration }: VoiceRecordingResult, uploads: MediaUploads): Parcel {
  const voiceDuration = formatDurationClock(duration)
  return {
    jotting: { ...waitingFields('voice'), type: 'voice', ...RECOGNISING, audioUrl: url, duration },
    kept: [
      {
        type: 'audio',
        files: [new File([blob], `recording.${blob.type.includes('mp4') ? 'm4a' : 'webm'}`, { type: blob.type })],
        context: { duration, voiceDuration },
      },
    ],
    refusal: () => '语音发送失败，请重试',
    // Always retried by the upload queue, because the user can't make the recording again.
    isQueued: () => true,
    upload: async () => {
      const { id: audioFileId, url: audioUrl } = await uploads.uploadVoiceRecording(blob, duration)
      return {
        fileIds: [[audioFileId]],
        // `clientHandledStt` tells the server not to transcribe the recording. This device requests the transcription
        // itself, and sends the text afterwards.
        note: { content: undefined, hasVoice: true, audioFileId, duration, voiceDuration, clientHandledStt: true },
        shown: { audioFileId, audioUrl },
      }
    },
  }
}
