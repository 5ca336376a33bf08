import { classifySttResult } from '@/chat/engine/messages/speechResults'
import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { newQueuedId, queuedTurnMessages } from './queuedTurnMessages'
import type { QueuedTurn, TaskHost } from './sendToTask'
import { NO_UPLOADS } from './uploadTurnAttachments'

/**
 * A recording in which the user says a login code that the task needs for a website. The recognised code is sent to the
 * task, and no message is added to the conversation.
 */
export const spokenReply = (
  recording: VoiceRecordingResult,
  { uploadVoiceRecording }: Pick<TaskHost['uploads'], 'uploadVoiceRecording'>,
): QueuedTurn => ({
  id: newQueuedId(),
  displayMessages: queuedTurnMessages({ text: '' }, NO_UPLOADS, recording),
  isDue: true,
  isReply: true,
  async prepare() {
    const { id: audioFileId } = await uploadVoiceRecording(recording.blob, recording.duration)
    const heard = await AiApi.speechToText({ audioFileId, language: 'zh' })
    if (classifySttResult(heard) !== 'ok') throw new Error('没有听清这段语音，请重试')
    return { content: heard.text!.trim(), attachments: [], skipUserMessage: false }
  },
  release: () => URL.revokeObjectURL(recording.url),
})
