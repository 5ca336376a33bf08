import { z } from 'zod'
import { isWaiting, lastInChat, overtake } from '../proposals/proposals.ts'
import { tool } from './Tool.ts'

export const dropProposal = tool({
  name: 'drop_proposal',
  about: '不做刚才请用户确认的事了',
  input: z.object({}),
  run({ world, userId, sessionId }) {
    const last = lastInChat(world, userId, sessionId)
    if (last && isWaiting(last)) overtake(world, last)
    return { said: last?.status === 'confirmed' ? '刚才你点了确认，已经做了。' : '好，那就先不动。' }
  },
})
