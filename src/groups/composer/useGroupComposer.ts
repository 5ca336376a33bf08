import { useRef, useState } from 'react'
import { toast } from 'sonner'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import type { ComposedMessage, Conversation, Undelivered } from '@/chat/engine/Conversation'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import type { GroupMessage } from '@/services/GroupsApi'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { GroupRoom } from '../room/GroupRoom'
import { driveItemsToGroupInputs, sendGroupAttachments } from './groupSending'
import { trackGroupSending } from './pendingGroupSendings'
import { useGroupVoices } from './useGroupVoices'

type Sending = Pick<
  Conversation,
  'send' | 'sendVoice' | 'uploadVoice' | 'turnSignal' | 'takesAttachments' | 'isUploading' | 'isCompressing'
>

interface GroupComposerOptions {
  room: Pick<GroupRoom, 'sendMessage' | 'answer'>
  groupId: string
  me: NonNullable<GroupMessage['author']>
  /** Removes the sent text from the input field. Text that was typed since then stays. */
  takeOut: (text: string) => void
}

/** Tells the composer to keep the text and the quote, and to show no error message. */
const KEEP_TEXT: Undelivered = { isTextLost: true, isFailureShown: true }

const attachmentsOf = ({ images = [], files = [] }: ComposedMessage) => [...images, ...files]

/**
 * Sends what the user writes in a group. While `isAsking` is on, text is sent to the assistant instead of to the
 * members.
 */
export function useGroupComposer({ room, groupId, me, takeOut }: GroupComposerOptions) {
  const uploads = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [isAsking, setIsAsking] = useState(false)
  const [turnSignal, setTurnSignal] = useState(0)
  const isSending = useRef(false)

  /**
   * Runs `work`, which sends `parts`. Returns false if it fails, or if something else is still being sent. Shows
   * failures to the user.
   */
  const trySend = async (
    parts: readonly unknown[],
    work: (post: GroupRoom['sendMessage']) => Promise<unknown>,
    failed: string,
  ): Promise<boolean> => {
    if (isSending.current) return false
    isSending.current = true
    try {
      await trackGroupSending(parts.length, (onArrived) =>
        work(async (message) => {
          const sent = await room.sendMessage(message)
          onArrived()
          setTurnSignal((signal) => signal + 1)
          return sent
        }),
      )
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
    const clearInput = () => {
      message.onShown?.()
      takeOut(message.text)
    }
    const deliver = async (post: GroupRoom['sendMessage']) => {
      const aboutAttachments = await sendGroupAttachments(message, kept, post)
      const question = text || aboutAttachments
      if (isAsking && question) {
        room.answer.ask({ content: question, quotedMessageId }, clearInput)
        setTurnSignal((signal) => signal + 1)
      } else if (text) await post({ type: 'text', content: text, quotedMessageId })
    }
    const parts = [...attachmentsOf(message), ...(text ? [text] : [])]
    // `answer.ask` removes the text itself, once the server has received the question.
    if (!(await trySend(parts, deliver, '发送失败')) || isAsking || !text) return KEEP_TEXT
    clearInput()
  }

  const voices = useGroupVoices(groupId, me)

  const conversation: Sending = {
    takesAttachments: true,
    isUploading: uploads.isUploading,
    isCompressing: uploads.isCompressing,
    turnSignal,
    send,
    sendVoice: async (recording, message) => {
      // Stored on the device first, because the user would have to record a lost message again.
      const isKept = await voices.keep(recording, {
        quotedMessageId: message.quoted?.id,
        asksAssistant: isAsking,
      })
      if (!isKept) return void toast.error('语音发送失败')
      setTurnSignal((signal) => signal + 1)
      message.onShown?.([])
      // The attachments in the composer were added before the recording, so they are sent first.
      const sendFiles = (post: GroupRoom['sendMessage']) => sendGroupAttachments(message, kept, post)
      if (!isSending.current) await trySend(attachmentsOf(message), sendFiles, '附件发送失败')
      await voices.sendWaiting()
    },
    uploadVoice: uploads.uploadVoiceRecording,
  }

  const sendDriveItems = async (items: readonly ReferencedMedia[]): Promise<void> => {
    const messages = driveItemsToGroupInputs(items)
    if (messages.length < items.length) toast.error('暂不支持把音频或网页发送到群组')
    const sendEach = async (post: GroupRoom['sendMessage']) => {
      for (const message of messages) await post(message)
    }
    await trySend(messages, sendEach, '发送失败')
  }
  return { conversation, isAsking, setIsAsking, sendDriveItems, voices }
}
