import { useRef, useState } from 'react'
import { toast } from 'sonner'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import type { ComposedMessage, Conversation, Undelivered } from '@/chat/engine/Conversation'
import type { OutboxVoice } from '@/chat/engine/voiceMessages/voiceOutbox'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import type { GroupMessage } from '@/services/GroupsApi'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { GroupRoom } from '../room/GroupRoom'
import { driveItemsToGroupInputs, sendGroupAttachments, sendGroupVoice } from './groupSending'
import { useGroupVoices } from './useGroupVoices'

type Sending = Pick<
  Conversation,
  'send' | 'sendVoice' | 'uploadVoice' | 'turnSignal' | 'takesAttachments' | 'isUploading' | 'isCompressing'
>

interface GroupComposerOptions {
  room: Pick<GroupRoom, 'sendMessage' | 'answer'>
  /** Names the place in which recordings wait. */
  outboxKey: string
  me: GroupMessage['author']
  /** Takes the sent words out of the field; words written since stay. */
  takeOut: (text: string) => void
}

/** The words stay where they are, and so does the quote that waits for them. */
const KEPT: Undelivered = { isTextLost: true, isTold: true }

/** How a group is written to. While the assistant is asked in, words go to it instead of to the members. */
export function useGroupComposer({ room, outboxKey, me, takeOut }: GroupComposerOptions) {
  const uploads = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [isAsking, setIsAsking] = useState(false)
  const [turnSignal, setTurnSignal] = useState(0)
  const isSending = useRef(false)
  const post: typeof room.sendMessage = async (message) => {
    const sent = await room.sendMessage(message)
    setTurnSignal((signal) => signal + 1)
    return sent
  }

  /** One after the other; false when something did not arrive, which has been told. */
  const sending = async (work: () => Promise<unknown>, failed: string): Promise<boolean> => {
    if (isSending.current) return false
    isSending.current = true
    try {
      await work()
      return true
    } catch (failure) {
      appLogger.warn(`[Groups] ${failed}`, { error: failureText(failure) })
      toast.error(messageOf(failure, failed))
      return false
    } finally {
      isSending.current = false
    }
  }

  const send = async (message: ComposedMessage): Promise<Undelivered | void> => {
    const text = message.text.trimEnd()
    const quotedMessageId = message.quoted?.id
    const deliver = async () => {
      const aboutAttachments = await sendGroupAttachments(message, kept, post)
      const question = text || aboutAttachments
      if (isAsking && question) {
        room.answer.ask({ content: question, quotedMessageId })
        setTurnSignal((signal) => signal + 1)
      } else if (text) await post({ type: 'text', content: text, quotedMessageId })
    }
    if (!(await sending(deliver, '发送失败')) || !(text || isAsking)) return KEPT
    message.onShown?.()
    takeOut(message.text)
  }

  /** As they were first read from the device: a second try finds the same blob uploaded. */
  const [recordings] = useState(() => new Map<string, OutboxVoice>())
  const deliverVoice = async (voice: OutboxVoice): Promise<void> => {
    const first = recordings.get(voice.clientId) ?? voice
    recordings.set(voice.clientId, first)
    const { clientId, question, ...recording } = first
    const quotedMessageId = question?.quotedMessageId as string | undefined
    const words = await sendGroupVoice(recording, quotedMessageId, kept, post)
    recordings.delete(clientId)
    if (question?.asksAssistant) room.answer.ask({ ...words, quotedMessageId })
  }
  const voices = useGroupVoices(outboxKey, me, deliverVoice)

  const conversation: Sending = {
    takesAttachments: true,
    isUploading: uploads.isUploading,
    isCompressing: uploads.isCompressing,
    turnSignal,
    send,
    sendVoice: async (recording, message) => {
      // Kept on the device first: a lost recording would have to be spoken again.
      const voice = await voices.keep(recording, {
        quotedMessageId: message.quoted?.id,
        asksAssistant: isAsking,
      })
      if (!voice) return void toast.error('语音发送失败')
      setTurnSignal((signal) => signal + 1)
      message.onShown?.([])
      // What waits beside it was there first.
      if (!isSending.current) await sending(() => sendGroupAttachments(message, kept, post), '附件发送失败')
      await voices.sendWaiting()
    },
    uploadVoice: uploads.uploadVoiceRecording,
  }

  const sendDriveItems = async (items: readonly ReferencedMedia[]): Promise<void> => {
    const messages = driveItemsToGroupInputs(items)
    if (messages.length < items.length) toast.error('暂不支持把音频或网页发送到群组')
    await sending(async () => {
      for (const message of messages) await post(message)
    }, '发送失败')
  }
  return { conversation, isAsking, setIsAsking, sendDriveItems, voices }
}
