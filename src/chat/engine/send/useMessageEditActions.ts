import { useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { MessageApi } from '@/services/MessageApi'
import { isClientOnlyMessageId } from '../messages/messageIds'
import type { ChatMessage } from '../types'
import type { ChatSendOptions, useChatController } from '../useChatController'
import { suggestSalutationFromEdit } from './suggestSalutation'

interface EditActionsOptions {
  chat: Pick<ReturnType<typeof useChatController>, 'messages' | 'setMessages' | 'sendMessage'>
  setInput: (text: string) => void
}

const spokenText = ({ type, content, voiceText }: ChatMessage): string =>
  (type === 'voice' && !content ? voiceText : content) ?? ''

const isAnswer = ({ role, type }: ChatMessage): boolean =>
  role === 'assistant' || (type as string) === 'bot' || type === 'card'

/** What can be done with messages that stand already: change them, quote them, ask again. */
export function useMessageEditActions({ chat, setInput }: EditActionsOptions) {
  const { messages, setMessages, sendMessage } = chat
  const [editingMessageId, setEditingMessageId] = useState<string | null>(null)
  const [quotedMessage, setQuotedMessage] = useState<Partial<ChatMessage> | null>(null)
  const [editFocusSignal, setEditFocusSignal] = useState(0)
  const focus = () => setEditFocusSignal((signal) => signal + 1)

  const handleStartEdit = (id: string) => {
    const message = messages.find((candidate) => candidate.id === id)
    if (!message || !['text', 'voice', 'image'].includes(message.type)) {
      appLogger.warn(`[Chat] Start edit failed: ${message ? 'unsupported message type' : 'message not found'}`, { id })
      return
    }
    setInput(spokenText(message))
    setEditingMessageId(id)
    setQuotedMessage(null)
    focus()
  }

  const handleQuote = (message: Partial<ChatMessage>) => {
    setQuotedMessage(message)
    setEditingMessageId(null)
    focus()
  }

  /** What the server has kept it must not keep twice; what never reached it goes along. */
  const askAgain = (id: string, text: string, attachments?: ChatSendOptions) => {
    const isStored = !isClientOnlyMessageId(id)
    if (!isStored)
      setMessages((current) =>
        current.map((message) => (message.id === id ? { ...message, sending: true, error: false } : message)),
      )
    return sendMessage(id, text, { ...attachments, skipUserMessage: isStored })
  }

  const handleEdit = async (id: string, text: string) => {
    const index = messages.findIndex((message) => message.id === id)
    const before = messages[index]
    setMessages((current) => current.map((message) => (message.id === id ? { ...message, content: text } : message)))
    try {
      if (!isClientOnlyMessageId(id)) {
        await MessageApi.updateContent(id, text)
        if (before?.type === 'voice') offerSalutation(id, spokenText(before), text)
      }
      const isAnswered = index >= 0 && messages.slice(index + 1).some(isAnswer)
      if (!isAnswered) await askAgain(id, text)
    } catch (failure) {
      appLogger.error('[Chat] Failed to edit message', { messageId: id, error: failureText(failure) })
      throw failure
    }
  }

  const handleRegenerate = (replyId: string) => {
    const index = messages.findIndex(({ id }) => id === replyId)
    if (index < 0) {
      appLogger.warn('[Chat] Regenerate failed: bot message not found', { replyId })
      return
    }
    const turn = userTurnBefore(messages, index)
    const prompt = turn
      .filter((message) => (message.type === 'text' || message.type === 'voice') && spokenText(message).trim())
      .pop()
    if (!prompt) {
      appLogger.warn('[Chat] Regenerate failed: no usable user message', { replyId })
      toast.error('找不到这条回复的原始提问，请直接重新发送')
      return
    }
    // Only this device knows a reply that broke off: the new one takes its place.
    if (isClientOnlyMessageId(replyId)) setMessages((current) => current.filter(({ id }) => id !== replyId))
    void askAgain(prompt.id, spokenText(prompt), attachmentsOf(turn))
  }

  return {
    editingMessageId,
    setEditingMessageId,
    editFocusSignal,
    quotedMessage,
    handleStartEdit,
    handleEdit,
    handleQuote,
    handleCancelQuote: () => setQuotedMessage(null),
    handleRegenerate,
  }
}

/** The user's messages, in a row, that a reply answers. */
function userTurnBefore(messages: readonly ChatMessage[], index: number): ChatMessage[] {
  const turn: ChatMessage[] = []
  for (const message of messages.slice(0, index).reverse()) {
    if (message.role === 'user') turn.unshift(message)
    else if (turn.length && message.role !== 'system') break
  }
  return turn
}

function attachmentsOf(turn: readonly ChatMessage[]): ChatSendOptions {
  const latest = (type: string) => turn.filter((message) => message.type === type).pop()
  const imageFileIds = turn
    .filter(({ type }) => type === 'image')
    .flatMap((message) => message.imageFileIds ?? message.imageFileId ?? [])
  const video = latest('video')
  const file = latest('file')
  const voice = latest('voice')
  return {
    ...(imageFileIds.length && { hasImage: true, imageFileId: imageFileIds[0], imageFileIds }),
    ...(video && { hasVideo: true, videoFileId: video.videoFileId }),
    ...(file && { hasFile: true, fileId: file.fileFileId, fileIds: [file.fileFileId] }),
    ...(voice && {
      hasVoice: true,
      voiceText: voice.voiceText,
      audioFileId: voice.audioFileId,
      voiceDuration: String(voice.duration ?? ''),
    }),
  }
}

function offerSalutation(id: string, before: string, after: string): void {
  const name = suggestSalutationFromEdit(before, after)
  if (!name) return
  const remember = () =>
    MessageApi.updateContent(id, after, name).then(
      () => toast.success('已记住称呼'),
      () => toast.error('称呼保存失败'),
    )
  toast(`语音正文已更新，要记住称呼「${name}」吗？`, { action: { label: '记住称呼', onClick: () => void remember() } })
}
