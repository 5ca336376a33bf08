/** What the user has told before, in their own words. */
import { z } from 'zod'
import { findAnswer, findKept, FITS } from '../memory/findKept.ts'
import { userClock } from '../userClock.ts'
import { words } from './fields.ts'
import { quoteKept } from './quoteKept.ts'
import { tool } from './Tool.ts'

const MOST_TOLD = 3

export const recall = tool({
  name: 'recall',
  about: '从记忆、待办、随记、日记和聊天里找出能回答问题的那句话，原样说出来',
  input: z.object({ question: words, asksWhether: z.boolean().optional() }),
  run({ world, userId }, { question, asksWhether }) {
    const today = userClock(world, userId).day()
    if (asksWhether) {
      const { fit, found } = findKept(world, userId, question)
      // What was only said in the chat has been kept nowhere.
      const one = fit >= FITS ? found.find(({ kind }) => kind !== 'chat') : undefined
      return { said: one ? `记着呢，${quoteKept(today, one)}` : '还没有记下来。说一句「记住：…」，我就记着。' }
    }
    const { found, isSure } = findAnswer(world, userId, question)
    const different = found.filter(({ text }, at) => found.findIndex((other) => other.text === text) === at)
    const lines = different.slice(0, MOST_TOLD).map((each) => quoteKept(today, each))
    const data = different.map(({ kind, id, text, day }) => ({ kind, id, text, day }))
    if (!lines.length) return { said: '翻了一遍，没有找到你说过这件事。告诉我一声，下次我就记得。', data }
    return { said: `${isSure ? '' : '没有找到正好说到它的，最接近的是这句。\n\n'}${lines.join('\n\n')}`, data }
  },
})
