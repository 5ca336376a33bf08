import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import type { ReferencedMedia } from '../attachments/referencedMedia'
import { imageIds, videoIds } from '../history/privacyScrub'
import { isClientOnlyMessageId } from '../messages/messageIds'
import { textOfMessage } from '../summaries/messageTexts'
import type { ChatMessage } from '../types'
import type { ChatSendOptions, useChatController } from '../useChatController'
import { questionAttachments } from './questionAttachments'
import { suggestSalutationFromEdit } from './suggestSalutation'

type AskedChat = Pick<
  ReturnType<typeof useChatController>,
  'messages' | 'setMessages' | 'sendMessage' | 'scrollToBottomOnSend'
>

const isUsers = ({ role }: ChatMessage): boolean => role === 'user'
const isPicture = ({ role, type }: ChatMessage): boolean => role === 'user' && ['image', 'video'].includes(type)
/** True for messages that were sent as attachments of a text, which are shown directly before or after it. */
const isAttachment = (message: ChatMessage): boolean =>
  isPicture(message) || (isUsers(message) && (message.type === 'file' || message.card?.type === 'directory'))
/** True if the reply has saved a bill. In a reply from the server, only `[[card:finance:…]]` in the text shows this. */
const hasSavedBill = ({ savedFinanceIds, card, content }: ChatMessage): boolean =>
  Boolean(savedFinanceIds?.length) || card?.type === 'finance' || Boolean(content?.includes('[[card:finance:'))

/** Asks the assistant again. The question itself is only sent if the server hasn't stored it yet. */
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
 * Changes the text of a user message. If it is the last question, the assistant is asked again. Resolves when the
 * server has the new text. If that fails, the old text is shown again and the promise rejects.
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
      if (before?.type === 'voice') offerSalutation(id, textOfMessage(before), text)
    }
  } catch (failure) {
    appLogger.error('[Chat] Failed to edit message', { messageId: id, error: failureText(failure) })
    show(before?.content)
    throw failure
  }
  if (!before) return void askAgain(chat, id, text)
  const start = messages.slice(0, index).map(isPicture).lastIndexOf(false) + 1
  const later = messages.slice(index + 1)
  const next = later.findIndex((message) => !isAttachment(message))
  const end = next < 0 ? messages.length : index + 1 + next
  // If the answer has saved a bill, asking again would save it twice.
  const isSettled = messages.slice(end).some((message) => isUsers(message) || hasSavedBill(message))
  if (isSettled) return
  // If the text is unchanged and the reply has failed, this is a retry of the same turn.
  const lost = text === before.content && messages.slice(end).find(({ error }) => error)
  if (lost) regenerateReply(chat, lost.id)
  else void askAgain(chat, id, text, filesOf(messages.slice(start, end)))
}

/**
 * Requests a reply again, with the attachments of its question. If the server has already written the reply, but the
 * connection broke, the server sends that reply instead of writing a new one.
 */
export function regenerateReply(chat: AskedChat, replyId: string): void {
  const { messages, setMessages } = chat
  const index = messages.findIndex(({ id }) => id === replyId)
  if (index < 0) {
    appLogger.warn('[Chat] Regenerate failed: bot message not found', { replyId })
    return
  }
  const turn = userTurnBefore(messages, index)
  const prompt = promptOf(turn)
  if (!prompt) {
    appLogger.warn('[Chat] Regenerate failed: no usable user message', { replyId })
    earlyToast.error('找不到这条回复的原始提问，请直接重新发送')
    return
  }
  // An interrupted reply exists only on this device. The new one replaces it.
  if (isClientOnlyMessageId(replyId)) setMessages((current) => current.filter(({ id }) => id !== replyId))
  const { error, turnId } = messages[index]!
  void askAgain(chat, prompt.id, textOfMessage(prompt), { ...attachmentsOf(turn), ...(error && turnId && { turnId }) })
}

/**
 * Updates the failed reply of a deleted question. If the reply has no text, it is removed. Otherwise it stays but can't
 * be retried, because a retry would ask the previous question.
 */
export function forgetQuestion(messages: ChatMessage[], questionId: string): ChatMessage[] {
  return messages.flatMap((message, index) => {
    if (message.role !== 'assistant' || !message.error) return message
    const turn = userTurnBefore(messages, index)
    if ((promptOf(turn) ?? turn.at(-1))?.id !== questionId) return message
    return message.content?.trim() ? { ...message, retryable: false } : []
  })
}

const promptOf = (turn: readonly ChatMessage[]): ChatMessage | undefined =>
  turn.filter((message) => (message.type === 'text' || message.type === 'voice') && textOfMessage(message).trim()).pop()

/** Returns the consecutive user messages that the reply at `index` answers. */
function userTurnBefore(messages: readonly ChatMessage[], index: number): ChatMessage[] {
  const turn: ChatMessage[] = []
  for (const message of messages.slice(0, index).reverse()) {
    if (message.role === 'user') turn.unshift(message)
    else if (turn.length && message.role !== 'system') break
  }
  return turn
}

function attachmentsOf(turn: readonly ChatMessage[]): ChatSendOptions {
  const voice = turn.filter(({ type }) => type === 'voice').pop()
  return {
    ...filesOf(turn),
    ...(voice && {
      hasVoice: true,
      voiceText: voice.voiceText,
      audioFileId: voice.audioFileId,
      voiceDuration: String(voice.duration ?? ''),
    }),
  }
}

/** Returns the attachments as they were sent the first time, without files that have become private since. */
function filesOf(turn: readonly ChatMessage[]): ChatSendOptions {
  const shown = turn.filter(({ privacyLocked }) => !privacyLocked)
  const references = turn.flatMap((message) => (message.references ?? []) as unknown as Partial<ReferencedMedia>[])
  const files = questionAttachments({
    imageFileIds: shown.flatMap(imageIds),
    videoFileIds: shown.flatMap(videoIds),
    fileIds: shown.flatMap(({ fileFileId }) => fileFileId || []),
    // Leave out private files. Their references no longer have a name.
    references: references.filter((each): each is ReferencedMedia => Boolean(each.fileId && each.filename)),
  })
  return { ...files, ...(files.imageFileIds && { imageFileId: files.imageFileIds[0] }) }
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
