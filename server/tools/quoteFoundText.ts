/** Quotes a text of the user word for word, and says where it was written. */
import { searchHitHref } from '../../src/home/search/searchKinds.ts'
import { withoutMarkdown } from '../diary/composeDay.ts'
import { parseDates } from '../intents/parsing/parseDates.ts'
import type { FoundText } from '../memory/findAnswer.ts'
import { nameWithYear } from './nameOfDay.ts'

const MAX_LENGTH = 150

/** Explains which day a word such as 昨天 meant in an older text: 昨天下了肥 */
function dayMeant(today: string, text: string, day: string): string {
  const [named = ''] = /大前天|[前昨今明后]天/.exec(text) ?? []
  const meant = named && parseDates(named, day)?.from
  return meant && meant !== day && day !== today ? `${named}是${nameWithYear(today, meant)}。` : ''
}

/** For example 昨天的随记里写着：「…」. */
export function quoteFoundText(today: string, { kind, id, text, day, detail }: FoundText): string {
  const said = text.trim().replace(/[。；;]$/, '')
  const line = `「${withoutMarkdown(said.length > MAX_LENGTH ? `${said.slice(0, MAX_LENGTH)}…` : said)}」`
  const when = nameWithYear(today, day)
  const link = (label: string) => `[${label}](${searchHitHref({ id, type: kind, title: '', date: day })})`
  if (kind === 'memory') return `你让我记住过：${line}。`
  if (kind === 'todo') return `${link('待办')}里有${line}，${[when, detail].filter(Boolean).join(' ')}。`
  if (kind === 'schedule') return `定时提醒里有${line}，${detail}。`
  if (kind === 'bill') return `${when}的账里有${line}，${detail}。`
  if (kind === 'chat') return `${when}你跟我说过：${line}。${dayMeant(today, said, day)}`
  return `${when}的${link(kind === 'note' ? '随记' : '日记')}里写着：${line}。${kind === 'note' ? dayMeant(today, said, day) : ''}`
}
