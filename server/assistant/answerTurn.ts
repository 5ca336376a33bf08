/**
 * Answers a message of the chat or of a call: with help for a user in danger, by a model, by doing what is asked for,
 * or with a few words.
 */
import { recallGroup } from '../groups/groupWords.ts'
import type { Said } from '../messages.ts'
import { giveReply } from '../wishes/giveReply.ts'
import { contextOf, withoutCard } from '../wishes/MessageContext.ts'
import { says } from '../wishes/Reply.ts'
import { understand } from '../wishes/understand.ts'
import { answerTo } from './answerTo.ts'
import { isHelp, isInDanger } from './danger.ts'
import type { Stage } from './Stage.ts'

interface Asked {
  /** The earlier messages of the chat. */
  before: readonly Said[]
  /** The id of the message that is answered. */
  wishId: string
  /** The group from which the user opened the chat to ask about it. */
  groupId?: unknown
}

/** Returns suggestions for the user's next message. */
export async function answerTurn(stage: Stage, { before, wishId, groupId }: Asked): Promise<string[] | undefined> {
  const { world, turn } = stage
  const { userId, text } = turn
  const words = withoutCard(text)
  const isUrgent = isInDanger(words)
  const context = contextOf(world, userId, text, before)
  if (world.model && !isUrgent && !isHelp(context.answers[0])) {
    await world.model.answer(stage, before, wishId)
    return undefined
  }
  const ofGroup = recallGroup(world, userId, groupId, text)
  const wish = isUrgent ? undefined : ofGroup ? says(ofGroup) : understand(context)
  if (wish) {
    await giveReply(stage, wish, wishId)
    return undefined
  }
  const { suggestions, ...kindWords } = answerTo(words, context.answers)
  await giveReply(stage, kindWords, wishId)
  return suggestions
}
