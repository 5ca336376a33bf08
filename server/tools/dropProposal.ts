/*
 * Withdraws a confirmation card of the current chat if it is still waiting, and says so if the
 * user has already confirmed it.
 */
import { z } from 'zod'
import { badRequest } from '../http/errors.ts'
import { inChat, isWaiting, summaryOf, withdrawProposal } from '../proposals/proposals.ts'
import { words } from './fields.ts'
import { tool } from './Tool.ts'

export const dropProposal = tool({
  name: 'drop_proposal',
  description: '不做刚才请用户确认的事了',
  input: z.object({ summary: words.optional().describe('是哪一张确认卡片，原样写出它；不写就是最后一张') }),
  run({ world, userId, sessionId }, { summary = '' }) {
    // Every text contains the empty string, so without a `summary` the last card is taken.
    const last = inChat(world, userId, sessionId)
      .filter((each) => summaryOf(each).includes(summary))
      .at(-1)
    if (summary && !last) throw badRequest('没有这张确认卡片')
    if (last && isWaiting(last)) withdrawProposal(world, last)
    const said = last?.status === 'confirmed' ? '刚才你点了确认，已经做了。' : '好，那就先不动。'
    return { said, data: last && summaryOf(last) }
  },
})
