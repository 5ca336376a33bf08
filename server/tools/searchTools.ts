/** A search through all that the user has written, photographed or planned. */
import { z } from 'zod'
import { SEARCH_KINDS, searchHitHref } from '../../src/home/search/searchKinds.ts'
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { findAnswer } from '../memory/findKept.ts'
import { messagesOf } from '../messages.ts'
import { dayOfHit, findRecords, KINDS, type Hit } from '../resources/findRecords.ts'
import { quoted } from '../steward/wording.ts'
import { dayText, userClock } from '../userClock.ts'
import { day } from './fields.ts'
import { dayName } from './nameOfDay.ts'
import { quoteKept } from './quoteKept.ts'
import { tool, type Asked } from './Tool.ts'

const searched = z.object({
  kinds: z.array(z.enum(KINDS)).optional(),
  words: z.string().trim().max(100).optional(),
  from: day.optional(),
  to: day.optional(),
  /** As it was asked: the sentence that comes nearest to it may hold none of the words. */
  question: z.string().max(100).optional(),
})
type Searched = z.infer<typeof searched>
export type Kind = (typeof KINDS)[number]

/** Where nobody says what to look through. The chat holds every search, this one too. */
const USUAL = KINDS.filter((kind) => kind !== 'chat' && kind !== 'digest')
const IS_SEARCH = /^(?:请|帮|我|小汐|[，,\s])*[找搜查翻]|[找翻搜调]出来|过.*[吗?？]$/
/** 阿宁吃火锅 is seldom written like that: 和阿宁一起吃了火锅 */
const BETWEEN = /[\s、，,和跟与去在到的了过吃看喝玩]+/
const MOST_LINES = 8

const labelOf = (type: string): string => SEARCH_KINDS.find(({ key }) => key === type)?.label ?? ''

/** 2025年6月1日到8月31日提到「海边」的照片和日记 */
function describe(today: string, { kinds = [], words, from = '', to = '' }: Searched): string {
  const yearOf = (day: string, other: string) => (day.slice(0, 4) === other.slice(0, 4) ? '' : `${day.slice(0, 4)}年`)
  const span =
    from === to
      ? from && dayName(today, from)
      : `${yearOf(from, today)}${dayText(from)}到${yearOf(to, from)}${dayText(to)}`
  const labels = kinds.map(labelOf)
  const named = labels.length > 0 && labels.length < 4 ? labels.join('、').replace(/、([^、]+)$/, '和$1') : '记录'
  const which = [span, words && `提到${quoted(words)}`].filter(Boolean).join('')
  return `${which || '最近'}的${named}`
}

/** A link that opens the record. It begins near the word: of a long text that would not be seen. */
export function linkTo(hit: Hit, word = ''): string {
  const text = markdownToPlainText(hit.title).replace(/\s+/g, ' ').trim()
  const at = text.toLowerCase().indexOf(word.toLowerCase())
  const { location } = hit.extra
  const place = hit.type === 'photo' && typeof location === 'string' && location ? `，${location}` : ''
  // The cut may go through an emoji.
  const shown = at > 24 ? `…${text.slice(at - 12).replace(/^[\uDC00-\uDFFF]/, '')}` : text
  return `[${quoted(shown + place)}](${searchHitHref(hit as Parameters<typeof searchHitHref>[0])})`
}

function look({ world, userId, origin }: Asked, { kinds = USUAL, words = '', from, to }: Searched): Hit[] {
  const isSearch = ({ id }: Hit) => {
    const message = messagesOf(world).find(userId, id)
    return message?.role !== 'user' || IS_SEARCH.test(message.content)
  }
  const find = (words: readonly string[]) =>
    kinds.flatMap((kind) => {
      const hits = findRecords(world, kind, { userId, origin, words, from, to })
      return kind === 'chat' ? hits.filter((hit) => !isSearch(hit)) : hits
    })
  const hits = find(words ? [words] : [])
  // 妈妈复查: most words have two letters.
  const pairs = /^(?:[一-龥]{2}){2,4}$/.test(words) ? (words.match(/../g) ?? []) : []
  const between = words.split(BETWEEN).filter((word) => word.length > 1)
  const parts = between.length > 1 ? between : pairs
  return hits.length || parts.length < 2 ? hits : find(parts)
}

/** Where else it may be, when it isn't where it was looked for. */
function elsewhere({ kinds, words, from, to }: Searched): [said: string, search: Searched][] {
  if (!words) return []
  const tries: [string, Searched | false | undefined][] = [
    ['不过别处提到过：', kinds && { words, from, to }],
    ['不过别的时候有：', !!from && { kinds, words }],
    ['不过你在聊天里说起过：', !kinds && { kinds: ['chat'], words, from, to }],
    ['不过那段时间拍了这些：', !!from && kinds?.includes('photo') && { kinds: ['photo'], from, to }],
  ]
  return tries.flatMap(([said, search]) => (search ? [[said, search]] : []))
}

const MOST_DAYS = 5

/** Photos seldom say what is on them: those of a day on which the user has written about it may be meant. */
function photosOfThoseDays(asked: Asked, { words, from, to }: Searched): Hit[] {
  const { world, userId, origin } = asked
  const clock = userClock(world, userId)
  const written = look(asked, { kinds: ['diary', 'note'], words, from, to })
  const days = [...new Set(written.map((hit) => dayOfHit(clock, hit)))].slice(0, MOST_DAYS)
  return days.flatMap((day) => findRecords(world, 'photo', { userId, origin, words: [], from: day, to: day }))
}

export const searchRecords = tool({
  name: 'search_records',
  about: '在所有记录里查找：日记、随记、照片、文件、待办、目标、聊天',
  input: searched,
  run(asked, search) {
    const clock = userClock(asked.world, asked.userId)
    const today = clock.day()
    const about = describe(today, search)
    const hits = look(asked, search)
    const { kinds, words } = search
    const wantsPhotos = words && kinds?.includes('photo') && !hits.some(({ type }) => type === 'photo')
    const sameDay = wantsPhotos ? photosOfThoseDays(asked, search) : []
    const isMissing = (kind: Kind) => ![...hits, ...sameDay].some(({ type }) => type === kind)
    const missing = kinds && kinds.length < 4 ? kinds.filter(isMissing).map(labelOf) : []
    const parts = [
      hits.length > 0 && `找到了${about}：\n\n${list(hits, search)}`,
      sameDay.length > 0 && `没有写着${quoted(words!)}的照片，不过提到它的那天拍了这些：\n\n${list(sameDay, {})}`,
      missing.length > 0 && missing.length < kinds!.length && `没有找到${missing.join('和')}。`,
    ].filter(Boolean)
    const data = [...hits, ...sameDay].map(({ id, type, title, date }) => ({ id, type, title, date }))
    if (parts.length) return { said: parts.join('\n\n'), data }
    const near = search.question ? findAnswer(asked.world, asked.userId, search.question) : undefined
    if (near?.isSure) return { said: quoteKept(today, near.found[0]!), data }
    for (const [said, other] of elsewhere(search)) {
      const found = look(asked, other)
      if (found.length) return { said: `没有找到${about}，${said}\n\n${list(found, other)}`, data }
    }
    return { said: `没有找到${about}。${words ? '换个词再试试，名字、地点都行。' : ''}`, data }

    function list(hits: readonly Hit[], { words = '' }: Searched): string {
      const types = [...new Set(hits.map(({ type }) => type))]
      const most = Math.max(2, Math.ceil(MOST_LINES / types.length))
      const shown = types.flatMap((type) => hits.filter((hit) => hit.type === type).slice(0, most))
      const lines = shown.map((hit) => {
        const kind = types.length > 1 ? `${labelOf(hit.type)}，` : ''
        return `- ${kind}${dayName(today, dayOfHit(clock, hit))}：${linkTo(hit, words)}`
      })
      const left = hits.length - shown.length
      const all = words ? `/search?q=${encodeURIComponent(words)}` : types[0] === 'photo' ? '/album' : ''
      return [...lines, ...(left ? [`\n还有 ${left} 条${all && `，[都看看](${all})`}。`] : [])].join('\n')
    }
  },
})
