import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { MessageApi } from '@/services/MessageApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import type { ReferencedMedia } from '../attachments/referencedMedia'
import { imageIds, videoIds } from '../history/privacyScrub'
import { isClientOnlyMessageId } from '../messages/messageIds'
import { isSttNotice } from '../messages/speechResults'
import { wordsOf } from '../summaries/messageTexts'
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
/** Stands beside the words that it was sent with: pictures before them or behind, documents and folders behind. */
const isAttachment = (message: ChatMessage): boolean =>
  isPicture(message) || (isUsers(message) && (message.type === 'file' || message.card?.type === 'directory'))
/** The server's copy of an answer names its bookings only in the text. */
const hasBooked = ({ savedFinanceIds, card, content }: ChatMessage): boolean =>
  Boolean(savedFinanceIds?.length) || card?.type === 'finance' || Boolean(content?.includes('[[card:finance:'))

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
      if (before?.type === 'voice' && !isSttNotice(wordsOf(before))) offerSalutation(id, wordsOf(before), text)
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
  // Money that its answer has booked would be booked twice.
  const isSettled = messages.slice(end).some((message) => isUsers(message) || hasBooked(message))
  if (isSettled) return
  // Its answer may only be lost: with the same words it is the same question.
  const lost = text === before.content && messages.slice(end).find(({ error }) => error)
  if (lost) regenerateReply(chat, lost.id)
  else void askAgain(chat, id, text, filesOf(messages.slice(start, end)))
}

/** Asks again for a reply, with all that belonged to its question. One that was only lost on its way comes again. */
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
  // Only this device knows a reply that broke off: the new one takes its place.
  if (isClientOnlyMessageId(replyId)) setMessages((current) => current.filter(({ id }) => id !== replyId))
  const { error, turnId } = messages[index]!
  void askAgain(chat, prompt.id, wordsOf(prompt), { ...attachmentsOf(turn), ...(error && turnId && { turnId }) })
}

/**
 * Without its question a failed answer would ask the one before it again. A mere refusal goes with the question, words
 * stay and can't be asked for again.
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
  turn.filter((message) => (message.type === 'text' || message.type === 'voice') && wordsOf(message).trim()).pop()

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

/** As the question named them the first time, but for those that have gone into the private space since. */
function filesOf(turn: readonly ChatMessage[]): ChatSendOptions {
  const shown = turn.filter(({ privacyLocked }) => !privacyLocked)
  const references = turn.flatMap((message) => (message.references ?? []) as unknown as Partial<ReferencedMedia>[])
  const files = questionAttachments({
    imageFileIds: shown.flatMap(imageIds),
    videoFileIds: shown.flatMap(videoIds),
    fileIds: shown.flatMap(({ fileFileId }) => fileFileId || []),
    // A private one has lost its name.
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
