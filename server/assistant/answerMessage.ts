/**
 * Answers a message of the chat or of a call. The model does this, or `understandMessage` if no model is connected.
 * Users who speak of suicide get a fixed answer with help instead, and their next message isn't given to the model
 * either.
 */
import { answerAboutGroup } from '../groups/groupMessageText.ts'
import { createContext, withoutQuotedCard } from '../intents/MessageContext.ts'
import { textReply, type Reply } from '../intents/Reply.ts'
import { sendReply } from '../intents/sendReply.ts'
import { understandMessage } from '../intents/understandMessage.ts'
import type { ChatMessage } from '../messages.ts'
import { isHelpAnswer, isInDanger } from './danger.ts'
import { fallbackAnswer } from './fallbackAnswer.ts'
import type { ReplyWriter } from './ReplyWriter.ts'

interface Asked {
  /** The earlier messages of the chat. */
  before: readonly ChatMessage[]
  /** The id of the message that is answered. */
  messageId: string
  /** Whether the message was sent together with photos, videos or documents. */
  hasFiles?: boolean
  /** The group from which the user opened the chat to ask about it. */
  groupId?: unknown
}

/** Whether the reply carries out a new request, not a change of an existing record. */
const isNewRequest = ({ toolCalls = [] }: Reply): boolean =>
  toolCalls.length > 0 && toolCalls.every(({ input }) => !['id', 'ids'].some((field) => field in (input as object)))

/** Returns suggestions for the user's next message. */
export async function answerMessage(
  writer: ReplyWriter,
  { before, messageId, hasFiles, groupId }: Asked,
): Promise<string[] | undefined> {
  const { world, turn } = writer
  const { userId, text } = turn
  const words = withoutQuotedCard(text)
  const isUrgent = isInDanger(words)
  const context = { ...createContext(world, userId, text, before), hasFiles }
  const isAfterHelp = isHelpAnswer(context.answers[0])
  if (world.model && !isUrgent && !isAfterHelp) {
    await world.model.answer(writer, before, messageId)
    return undefined
  }
  const ofGroup = answerAboutGroup(world, userId, groupId, text)
  const reply = isUrgent ? undefined : ofGroup ? textReply(ofGroup) : understandMessage(context)
  // If the user has just spoken of suicide, 药我都吃了 (I have taken all the pills) must not tick off the todo 吃药. So
  // only requests for something new are carried out then.
  if (reply && (!isAfterHelp || isNewRequest(reply))) {
    await sendReply(writer, reply, messageId)
    return undefined
  }
  const { suggestions, ...kindWords } = fallbackAnswer(words, context.answers, hasFiles)
  await sendReply(writer, kindWords, messageId)
  return suggestions
}
