import { randomUUID } from 'node:crypto'
import type { Context } from 'hono'
import { isInDanger } from '../assistant/danger.ts'
import { answersIn, fallbackAnswer } from '../assistant/fallbackAnswer.ts'
import { badRequest, errorMessageOf } from '../http/errors.ts'
import { openEventStream } from '../http/eventStream.ts'
import type { World } from '../World.ts'
import { describeGroupMessage } from './describeGroupMessage.ts'
import { groupAnswerTask, type Question } from './groupMessageText.ts'
import { GROUP_OWNER_ID, groupMessagesOf, groupsOf, publicProfileOf } from './groupRecords.ts'
import type { GroupRooms } from './GroupRooms.ts'
import { keepMessage } from './messageRoutes.ts'

/**
 * Lets the assistant reply to the whole group. The member who asked gets an event stream that stays open until the
 * reply is complete. If the member closes it, the reply stops.
 */
export function answerGroup(world: World, rooms: GroupRooms, c: Context, question: Question) {
  const { groupId, userId, text } = question
  /** With the scene word `#fail` in the question, the reply fails halfway. */
  const mustFail = world.playsScenes && text.includes('#fail')
  const stop = new AbortController()
  const { signal: stopped } = stop
  const { send, close, response } = openEventStream(() => stop.abort())
  const pause = () =>
    new Promise((resolve) => (world.pace ? setTimeout(resolve, 45 * world.pace) : setImmediate(resolve)))
  const tell = (delta: string) => rooms.addToReply(groupId, delta)
  const sayKindWords = async (): Promise<string> => {
    const { said: kind, choices } = fallbackAnswer(text, answersIn(groupMessagesOf(world).all(groupId)))
    // `choices` are requests that 小汐 could carry out, such as a reminder, but not in a group. So the answer refers to
    // the user's own chat with 小汐. The answer also mentions pictures and files, because the message may contain
    // nothing else.
    const said = choices ? '在群里我还不能记事和提醒，也看不懂图片和文件。要记什么，单独来找我说就行。' : kind
    for (const [at, delta] of (said.match(/.{1,3}/gsu) ?? []).entries()) {
      await pause()
      stopped.throwIfAborted()
      if (mustFail && at === 1) throw badRequest('小汐暂时无法回复')
      tell(delta)
    }
    return said
  }
  const answer = async () => {
    rooms.startReply(groupId, userId, publicProfileOf(world, userId).name)
    await pause()
    const isForModel = !isInDanger(text) && !mustFail
    const content =
      world.model && isForModel
        ? await world.model.write(groupAnswerTask(world, question), stopped, tell)
        : await sayKindWords()
    const group = groupsOf(world).find(GROUP_OWNER_ID, groupId)
    if (!group) return
    const message = keepMessage(world, group, { role: 'assistant', type: 'text', content, authorId: 'assistant' })
    rooms.endReply(groupId, 'ai_completed', describeGroupMessage(world, c, message))
    send({ type: 'ai_done', data: { id: randomUUID() } })
  }
  const takeTurn = async () => {
    const endTurn = await rooms.takeTurn(groupId)
    try {
      if (!stopped.aborted) await answer()
    } catch (error) {
      if (stopped.aborted) return rooms.endReply(groupId, 'ai_stopped', { requestedBy: userId })
      const data = { message: errorMessageOf(error, '群聊回复中断', '小汐暂时无法回复') }
      rooms.endReply(groupId, 'ai_failed', data)
      send({ type: 'error', data })
    } finally {
      endTurn()
      close()
    }
  }
  void takeTurn()
  return response
}
