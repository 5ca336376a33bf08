/** The tool that searches everything that the user has written, photographed or planned. */
import { z } from 'zod'
import { SEARCH_KINDS, searchHitHref } from '../../src/home/search/searchKinds.ts'
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { quoted } from '../assistant/wording.ts'
import { isQuestion } from '../intents/classifier/classifyIntent.ts'
import { findAnswer } from '../memory/findAnswer.ts'
import { messagesOf } from '../messages.ts'
import { dayOfHit, findRecords, KINDS, type Hit } from '../resources/findRecords.ts'
import { dayText, userClock } from '../userClock.ts'
import { day } from './fields.ts'
import { nameWithYear } from './nameOfDay.ts'
import { quoteFoundText } from './quoteFoundText.ts'
import { tool, type ToolContext } from './Tool.ts'

const searched = z.object({
  kinds: z.array(z.enum(KINDS)).optional(),
  words: z.string().trim().max(100).optional(),
  from: day.optional(),
  to: day.optional(),
})
type Searched = z.infer<typeof searched>
export type Kind = (typeof KINDS)[number]

/**
 * The kinds of records that are searched by default. The digest is left out, because the user hasn't written it. The
 * chat is left out, because it contains earlier search requests with the same words.
 */
const USUAL = KINDS.filter((kind) => kind !== 'chat' && kind !== 'digest')

export const searchRecords = tool({
  name: 'search_records',
  description: '在所有记录里查找：日记、随记、照片、文件、待办、目标、聊天',
  input: searched,
  run(context, search) {
    const { world, userId } = context
    const { kinds = [], words } = search
    const found = look(context, search)
    const hasPhotos = found.some(({ type }) => type === 'photo')
    const sameDay = words && kinds.includes('photo') && !hasPhotos ? photosOfThoseDays(context, search) : []
    const data = [...found, ...sameDay].map(({ id, type, title, date, extra }) => ({
      id,
      type,
      title,
      date,
      completed: extra.completed,
    }))
    const today = userClock(world, userId).day()
    const about = describe(today, search)
    const parts = [
      found.length > 0 && `找到了${about}：\n\n${list(context, found, words)}`,
      sameDay.length > 0 && `没有写着${quoted(words!)}的照片，不过提到它的那天拍了这些：\n\n${list(context, sameDay)}`,
    ].filter(Boolean)
    if (parts.length) return { said: parts.join('\n\n'), data }
    const near = words ? findAnswer(world, userId, words) : undefined
    const instead = near
      ? `最接近的是这句：\n\n${quoteFoundText(today, near)}`
      : words && '换个词再试试，名字、地点都行。'
    return { said: `没有找到${about}。${instead ?? ''}`, data }
  },
})

function look(
  { world, userId, origin, isForModel }: ToolContext,
  { kinds = USUAL, words = '', from, to }: Searched,
): Hit[] {
  const search = { userId, origin, words: words.split(/\s+/), from, to }
  const hits = kinds.flatMap((kind) => (isForModel && kind === 'group' ? [] : findRecords(world, kind, search)))
  const isSearch = ({ id, title }: Hit) => messagesOf(world).find(userId, id)?.role !== 'user' || isQuestion(title)
  return hits.filter((hit) => hit.type !== 'chat' || !isSearch(hit))
}

const MAX_DAYS = 5

/**
 * Finds the photos of the days on which the user has written the search words in a diary or jotting. Photos rarely have
 * a description of their own that could be searched.
 */
function photosOfThoseDays(context: ToolContext, search: Searched): Hit[] {
  const clock = userClock(context.world, context.userId)
  const written = look(context, { ...search, kinds: ['diary', 'note'] })
  const days = [...new Set(written.map((hit) => dayOfHit(clock, hit)))].slice(0, MAX_DAYS)
  return days.flatMap((day) => look(context, { kinds: ['photo'], from: day, to: day }))
}

const labelOf = (type: string): string => SEARCH_KINDS.find(({ key }) => key === type)?.label ?? ''

/** Describes a search, such as 2025年6月1日到8月31日提到「海边」的照片和日记. */
function describe(today: string, { kinds = [], words, from = '', to = '' }: Searched): string {
  const yearOf = (day: string, other: string) => (day.slice(0, 4) === other.slice(0, 4) ? '' : `${day.slice(0, 4)}年`)
  const span =
    from === to
      ? from && nameWithYear(today, from)
      : `${yearOf(from, today)}${dayText(from)}到${yearOf(to, from)}${dayText(to)}`
  const labels = kinds.map(labelOf)
  const named = labels.length > 0 && labels.length < 4 ? labels.join('、').replace(/、([^、]+)$/, '和$1') : '记录'
  const which = [span, words && `提到${quoted(words)}`].filter(Boolean).join('')
  return `${which || '最近'}的${named}`
}

const MAX_LINES = 8

/** Lists some hits of each kind, with their days. */
function list({ world, userId }: ToolContext, hits: readonly Hit[], words = ''): string {
  const clock = userClock(world, userId)
  const types = [...new Set(hits.map(({ type }) => type))]
  const most = Math.max(2, Math.ceil(MAX_LINES / types.length))
  const shown = types.flatMap((type) => hits.filter((hit) => hit.type === type).slice(0, most))
  const lines = shown.map((hit) => {
    const kind = types.length > 1 ? `${labelOf(hit.type)}，` : ''
    return `- ${kind}${nameWithYear(clock.day(), dayOfHit(clock, hit))}：${linkTo(hit, words)}`
  })
  const left = hits.length - shown.length
  const all = words ? `/search?q=${encodeURIComponent(words)}` : types[0] === 'photo' ? '/album' : ''
  return [...lines, ...(left ? [`\n还有 ${left} 条${all && `，[都看看](${all})`}。`] : [])].join('\n')
}

/**
 * A link to the record, which shows its text. If the search word is far from the beginning, the text starts shortly
 * before it, so that the user sees the word.
 */
export function linkTo(hit: Hit, word = ''): string {
  const text = markdownToPlainText(hit.title).replace(/\s+/g, ' ').trim()
  const at = text.toLowerCase().indexOf(word.toLowerCase())
  const { location } = hit.extra
  const place = hit.type === 'photo' && typeof location === 'string' && location ? `，${location}` : ''
  // The cut may split an emoji. Its second half is removed.
  const shown = at > 24 ? `…${text.slice(at - 12).replace(/^[\uDC00-\uDFFF]/, '')}` : text
  return `[${quoted(shown + place)}](${searchHitHref(hit as Parameters<typeof searchHitHref>[0])})`
}
