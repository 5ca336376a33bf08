/** The tool that answers a question with what the user has written before. */
import { z } from 'zod'
import { findAnswer } from '../memory/findAnswer.ts'
import { memoriesOf } from '../memory/memories.ts'
import { userClock } from '../userClock.ts'
import { words } from './fields.ts'
import { listOf } from './memoryTools.ts'
import { quoteFoundText } from './quoteFoundText.ts'
import { tool, type ToolResult } from './Tool.ts'

const MAX_QUOTED = 8

/**
 * Lists the latest memories if no text matches the question. They may contain the answer in other words: 我有啥忌口吗
 * doesn't match 我对花生过敏.
 */
function listLatestMemories(memories: readonly { content: string }[]): ToolResult {
  if (!memories.length) return { said: '翻了一遍，没有找到你说过这件事。告诉我一声，下次我就记得。' }
  const latest = memories.slice(-MAX_QUOTED).map(({ content }) => content)
  return { said: `没有找到正好说到它的。你让我记住的有：\n\n${listOf(latest)}`, data: latest }
}

export const recall = tool({
  name: 'recall',
  description: '从记忆、待办、随记、日记和聊天里找出能回答问题的那句话，原样说出来',
  input: z.object({ question: words }),
  run({ world, userId }, { question }) {
    const found = findAnswer(world, userId, question)
    if (!found) return listLatestMemories(memoriesOf(world).all(userId))
    const quote = quoteFoundText(userClock(world, userId).day(), found)
    return { said: found.isSure ? quote : `没有找到正好说到它的，最接近的是这句。\n\n${quote}`, data: found }
  },
})
