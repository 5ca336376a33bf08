/** What was kept, word for word, and where. */
import { searchHitHref } from '../../src/home/search/searchKinds.ts'
import { withoutMarkdown } from '../diary/composeDay.ts'
import type { Kept } from '../memory/findKept.ts'
import { dayAfter } from '../userClock.ts'
import { dayName } from './nameOfDay.ts'

/**
 * Turns a kept text into one sentence that quotes it and says where and when it was written. The
 * kind picks the wording, and for chats and notes `dayMeant` adds which date a word such as 昨天
 * stood for.
 */
const LONGEST = 150

const DAYS = ['大前天', '前天', '昨天', '今天', '明天', '后天']

/** 昨天下了肥, read a week later: which day that was. */
function dayMeant(today: string, text: string, day: string): string {
  const [named = ''] = /大前天|[前昨今明后]天/.exec(text) ?? []
  // 今天 has index 3, so subtracting 3 gives the distance in days: 昨天 is 2 - 3 = -1, and in a text
  // of 2025-03-05 it means 2025-03-04.
  const meant = named && dayAfter(day, DAYS.indexOf(named) - 3)
  return meant && day !== today ? `${named}是${dayName(today, meant)}。` : ''
}

/** 昨天的随记里写着：「…」 */
export function quoteKept(today: string, { kind, id, text, day, more }: Kept): string {
  // One closing mark is removed because the sentence around the quote brings its own.
  const said = text.trim().replace(/[。；;]$/, '')
  const line = `「${withoutMarkdown(said.length > LONGEST ? `${said.slice(0, LONGEST)}…` : said)}」`
  const when = dayName(today, day)
  const link = (label: string) => `[${label}](${searchHitHref({ id, type: kind, title: '', date: day })})`
  if (kind === 'memory') return `你让我记住过：${line}。`
  if (kind === 'todo') return `${link('待办')}里有${line}，${[when, more].filter(Boolean).join(' ')}。`
  if (kind === 'schedule') return `定时提醒里有${line}，${more}。`
  if (kind === 'bill') return `${when}的账里有${line}，${more}。`
  if (kind === 'chat') return `${when}你跟我说过：${line}。${dayMeant(today, said, day)}`
  return `${when}的${link(kind === 'note' ? '随记' : '日记')}里写着：${line}。${kind === 'note' ? dayMeant(today, said, day) : ''}`
}
