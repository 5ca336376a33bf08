/** What the user has told before, in their own words. */
import { z } from 'zod'
import { searchHitHref } from '../../src/home/search/searchKinds.ts'
import { withoutMarkdown } from '../diary/composeDay.ts'
import { findKept, findNearest, FITS, type Kept } from '../memory/findKept.ts'
import { userClock } from '../userClock.ts'
import { words } from './fields.ts'
import { dayName } from './searchTools.ts'
import { tool } from './Tool.ts'

const MOST_TOLD = 3
const LONGEST = 150

/** 昨天的随记里写着：「…」 */
function quote(today: string, { kind, id, text, day, more }: Kept): string {
  const said = text.trim().replace(/[。；;]$/, '')
  const line = `「${withoutMarkdown(said.length > LONGEST ? `${said.slice(0, LONGEST)}…` : said)}」`
  const when = dayName(today, day)
  const link = (label: string) => `[${label}](${searchHitHref({ id, type: kind, title: '', date: day })})`
  if (kind === 'memory') return `你让我记住过：${line}。`
  if (kind === 'todo') return `${link('待办')}里有${line}，${[when, more].filter(Boolean).join(' ')}。`
  if (kind === 'schedule') return `定时提醒里有${line}，${more}。`
  if (kind === 'bill') return `${when}的账里有${line}，${more}。`
  if (kind === 'chat') return `${when}你跟我说过：${line}。`
  return `${when}的${link(kind === 'note' ? '随记' : '日记')}里写着：${line}。`
}

export const recall = tool({
  name: 'recall',
  about: '从记忆、待办、随记、日记和聊天里找出能回答问题的那句话，原样说出来',
  input: z.object({ question: words, asksWhether: z.boolean().optional() }),
  run({ world, userId }, { question, asksWhether }) {
    const kept = findKept(world, userId, question)
    const nearest = kept.found.length || asksWhether ? undefined : findNearest(world, userId, question)
    const { fit, found } = nearest ? { fit: 0, found: [nearest] } : kept
    const today = userClock(world, userId).day()
    if (asksWhether) {
      // What was only said in the chat has been kept nowhere.
      const one = fit >= FITS ? found.find(({ kind }) => kind !== 'chat') : undefined
      return { said: one ? `记着呢，${quote(today, one)}` : '还没有记下来。说一句「记住：…」，我就记着。' }
    }
    const different = found.filter(({ text }, at) => found.findIndex((other) => other.text === text) === at)
    const lines = different.slice(0, MOST_TOLD).map((each) => quote(today, each))
    const data = different.map(({ kind, id, text, day }) => ({ kind, id, text, day }))
    if (!lines.length) return { said: '翻了一遍，没有找到你说过这件事。告诉我一声，下次我就记得。', data }
    return { said: `${fit < FITS ? '没有找到正好说到它的，最接近的是这句。\n\n' : ''}${lines.join('\n\n')}`, data }
  },
})
