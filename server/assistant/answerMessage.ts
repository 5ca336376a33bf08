/**
 * Answers a message of the chat or of a call: with help for a user in danger, by a model, by doing what is asked for,
 * or with a few words.
 */
import { answerAboutGroup } from '../groups/groupMessageText.ts'
import { createContext, withoutQuotedCard } from '../intents/MessageContext.ts'
import { textReply } from '../intents/Reply.ts'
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
  /** The group from which the user opened the chat to ask about it. */
  groupId?: unknown
}

/** Returns suggestions for the user's next message. */
export async function answerMessage(
  writer: ReplyWriter,
  { before, messageId, groupId }: Asked,
): Promise<string[] | undefined> {
  const { world, turn } = writer
  const { userId, text } = turn
  const words = withoutQuotedCard(text)
  const isUrgent = isInDanger(words)
  const context = createContext(world, userId, text, before)
  if (world.model && !isUrgent && !isHelpAnswer(context.answers[0])) {
    await world.model.answer(writer, before, messageId)
    return undefined
  }
  const ofGroup = answerAboutGroup(world, userId, groupId, text)
  const reply = isUrgent ? undefined : ofGroup ? textReply(ofGroup) : understandMessage(context)
  if (reply) {
    await sendReply(writer, reply, messageId)
    return undefined
  }
  const { suggestions, ...kindWords } = fallbackAnswer(words, context.answers)
  await sendReply(writer, kindWords, messageId)
  return suggestions
}
