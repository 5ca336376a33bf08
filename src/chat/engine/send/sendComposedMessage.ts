import { attachmentIds } from '../attachments/sentAttachments'
import type { ComposedMessage, Undelivered } from '../Conversation'
import { trimTrailingWhitespace } from '../persistUserText'
import type { ChatSendOptions } from '../useChatController'
import { chooseRoad } from './chooseRoad'
import { sendAttachmentBatch } from './sendAttachmentBatch'
import { sendComposedTurn } from './sendComposedTurn'
import { sendVideoMessage } from './sendVideoMessage'
import type { TurnChat } from './TurnChat'

/** Sends what the composer hands over to the assistant, each kind of message on its own road. */
export async function sendComposedMessage(
  anyChat: TurnChat,
  composed: ComposedMessage,
  sessionId?: string,
): Promise<Undelivered> {
  const chat = withSkills(anyChat, composed.skillSlugs)
  const message = { ...composed, text: trimTrailingWhitespace(composed.text) }
  const road = chooseRoad(message)
  if (road === 'question' || road === 'nothing') return sendComposedTurn(chat, message, sessionId)
  message.onShown?.()
  return road === 'video'
    ? sendVideoMessage(chat, message.files![0]!, message.text)
    : sendAttachmentBatch(chat, message, sessionId)
}

/** Whatever road a question takes, the assistant hears which skills were chosen. */
export const withSkills = <Chat extends Pick<TurnChat, 'sendMessage'>>(
  chat: Chat,
  skillSlugs: readonly string[] = [],
): Chat =>
  skillSlugs.length
    ? {
        ...chat,
        sendMessage: (id: string, text: string, options?: ChatSendOptions) =>
          chat.sendMessage(id, text, { ...options, skillSlugs: [...skillSlugs] }),
      }
    : chat

/** Sends what waits beside the field ahead of a question that is asked elsewhere. `attached` is how that speaks of it. */
export async function sendAttachmentsAhead(chat: TurnChat, message: ComposedMessage, sessionId?: string) {
  let attached: ChatSendOptions = {}
  const sendMessage: TurnChat['sendMessage'] = async (_id, _text, options = {}) => {
    attached = options
    return { needsRecovery: false }
  }
  const { images = [], files = [], directories = [], references = [] } = message
  if (!attachmentIds({ images, files, directories, references }).length) return { attached, undelivered: {} }
  message.onShown?.()
  const undelivered = await sendAttachmentBatch({ ...chat, sendMessage }, { ...message, text: '' }, sessionId)
  return { attached, undelivered }
}
