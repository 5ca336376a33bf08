import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { textReply, toolReply } from '../intents/Reply.ts'
import { sendReply } from '../intents/sendReply.ts'
import { memoryRoutes } from '../memory/memories.ts'
import type { SignedIn } from '../session.ts'
import { remember, tellMemories } from '../tools/memoryTools.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const memory: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/ai/memories', memoryRoutes(world)),
  scenes: {
    '#remember': {
      about: '长期记住后面的话',
      play: (writer, rest) =>
        sendReply(writer, rest ? toolReply(remember, { content: rest }) : textReply('要我记住什么？'), randomUUID()),
    },
    '#memories': {
      about: '说出长期记忆',
      play: (writer) => sendReply(writer, toolReply(tellMemories, {}), randomUUID()),
    },
  },
}
