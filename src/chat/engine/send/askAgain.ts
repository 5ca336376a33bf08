import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { isClientOnlyMessageId } from '../messages/messageIds'
import { wordsOf } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'
import type { ChatSendOptions, useChatController } from '../useChatController'
import { suggestSalutationFromEdit } from './suggestSalutation'

type AskedChat = Pick<
  ReturnType<typeof useChatController>,
  'messages' | 'setMessages' | 'sendMessage' | 'scrollToBottomOnSend'
>

const isUsers = ({ role }: ChatMessage): boolean => role === 'user'
const hasBooked = ({ savedFinanceIds, card }: ChatMessage): boolean =>
  Boolean(savedFinanceIds?.length) || card?.type === 'finance'

/** What the server has kept it must not keep twice; what never reached it goes along. */
function askAgain(
  { setMessages, sendMessage, scrollToBottomOnSend }: AskedChat,
  id: string,
  text: string,
  attachments?: ChatSendOptions,
) {
  const isStored = !isClientOnlyMessageId(id)
  scrollToBottomOnSend()
  if (!isStored)
    setMessages((current) =>
      current.map((message) => (message.id === id ? { ...message, sending: true, error: false } : message)),
    )
  return sendMessage(id, text, { ...attachments, skipUserMessage: isStored })
}

/**
 * Changes a message of the user. The last question is asked anew; of earlier ones only the words change. Resolves when
 * they are changed, and fails with the old words in their place.
 */
export async function editMessage(chat: AskedChat, id: string, text: string): Promise<void> {
  const { messages, setMessages } = chat
  const index = messages.findIndex((message) => message.id === id)
  const before = messages[index]
  const show = (content: string | undefined) =>
    setMessages((current) => current.map((message) => (message.id === id ? { ...message, content } : message)))
  show(text)
  try {
    if (!isClientOnlyMessageId(id)) {
      await MessageApi.updateContent(id, text)
      if (before?.type === 'voice') offerSalutation(id, wordsOf(before), text)
    }
  } catch (failure) {
    appLogger.error('[Chat] Failed to edit message', { messageId: id, error: failureText(failure) })
    show(before?.content)
    throw failure
  }
  // Money that its answer has booked would be booked twice.
  const isSettled = index >= 0 && messages.slice(index + 1).some((later) => isUsers(later) || hasBooked(later))
  if (!isSettled) void askAgain(chat, id, text)
}

/** Asks again for a reply, with all that belonged to its question. */
export function regenerateReply(chat: AskedChat, replyId: string): void {
  const { messages, setMessages } = chat
  const index = messages.findIndex(({ id }) => id === replyId)
  if (index < 0) {
    appLogger.warn('[Chat] Regenerate failed: bot message not found', { replyId })
    return
  }
  const turn = userTurnBefore(messages, index)
  const prompt = turn
    .filter((message) => (message.type === 'text' || message.type === 'voice') && wordsOf(message).trim())
    .pop()
  if (!prompt) {
    appLogger.warn('[Chat] Regenerate failed: no usable user message', { replyId })
    earlyToast.error('找不到这条回复的原始提问，请直接重新发送')
    return
  }
  // Only this device knows a reply that broke off: the new one takes its place.
  if (isClientOnlyMessageId(replyId)) setMessages((current) => current.filter(({ id }) => id !== replyId))
  void askAgain(chat, prompt.id, wordsOf(prompt), attachmentsOf(turn))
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
      () => earlyToast.success('已记住称呼'),
      (failure: unknown) => earlyToast.error(outcomeText(failure, '称呼保存失败')),
    )
  earlyToast.message(`语音正文已更新，要记住称呼「${name}」吗？`, {
    action: { label: '记住称呼', onClick: () => void remember() },
  })
}
