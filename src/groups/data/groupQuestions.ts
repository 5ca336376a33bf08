import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { GroupStreams } from '@/services/groupStreams'
import { openRooms } from './openRooms'

/** A question to the assistant in a group. All members see the answer, but not the question. */
export interface GroupAskRequest {
  content: string
  quotedMessageId?: string
  /** The voice message that the question is about. */
  messageId?: string
}

export const NO_ANSWER = '小汐暂时无法回复'

/** Returns the error message for the user, without the HTTP status at the beginning of stream errors. */
export const reasonOf = (failure: Error): string =>
  messageOf(new Error(failure.message.replace(/^Stream error: \d+ ?/, '')), NO_ANSWER)

/** Functions that abort the running questions, by group. */
const asked = new Map<string, Set<() => void>>()

/**
 * Asks the assistant in a group whose room isn't open, or is still busy with another question. The server stops
 * answering when the connection is closed, so the connection stays open until the answer is complete, even if the user
 * opens another page.
 */
export function askWithoutRoom(groupId: string, { content, ...about }: GroupAskRequest): void {
  const questions = asked.get(groupId) ?? new Set()
  asked.set(groupId, questions)
  const fail = (reason: string) => {
    appLogger.warn('[Groups] 小汐没有回复语音', { error: reason })
    const room = openRooms.get(groupId)
    if (room) room.answer.fail(reason)
    else toast.error(reason)
  }
  const stop = GroupStreams.streamAgentReply(
    groupId,
    content,
    {
      onEvent: ({ type, data }) => type === 'error' && fail((data as { message?: string }).message || NO_ANSWER),
      onError: (failure) => fail(reasonOf(failure)),
      onClose: () => questions.delete(stop),
    },
    about,
  )
  questions.add(stop)
}

export function abortQuestions(groupId: string): void {
  asked.get(groupId)?.forEach((stop) => stop())
  asked.delete(groupId)
}
