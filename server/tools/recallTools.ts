/** What the user has told before, in their own words. */
import { z } from 'zod'
import { findKept } from '../memory/findKept.ts'
import { userClock } from '../userClock.ts'
import { words } from './fields.ts'
import { quoteKept } from './quoteKept.ts'
import { tool } from './Tool.ts'

export const recall = tool({
  name: 'recall',
  about: '从记忆、待办、随记、日记和聊天里找出能回答问题的那句话，原样说出来',
  input: z.object({ question: words }),
  run({ world, userId }, { question }) {
    const found = findKept(world, userId, question)
    if (!found) return { said: '翻了一遍，没有找到你说过这件事。告诉我一声，下次我就记得。' }
    const quote = quoteKept(userClock(world, userId).day(), found)
    return { said: found.isSure ? quote : `没有找到正好说到它的，最接近的是这句。\n\n${quote}`, data: found }
  },
})
