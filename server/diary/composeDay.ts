/**
 * Turns the records of a day into the text of a diary, in the layout and style that the user has chosen. Jottings are
 * quoted word for word, and only the few words in this file are added.
 */
import type { AssistantSettings } from '../../src/services/AssistantSettings.ts'

export type DiaryLook = Pick<
  AssistantSettings,
  'diaryStyle' | 'diaryLayout' | 'diaryBold' | 'diaryUnderline' | 'diaryHighlight'
>

type Deed = 'todo' | 'habit' | 'workout' | 'practice'

export interface Entry {
  kind: 'jotting' | Deed
  /** What was jotted down, or the name of what was done. */
  words: string
  moment: string
  seconds?: number
}

/** HH:mm of a moment on the diary's day, or `undefined` if it was recorded on another day. */
type TimeOf = (moment: string) => string | undefined

interface Section {
  heading?: string
  entries: readonly Entry[]
}

const THEMES: readonly { title: string; kinds: readonly Entry['kind'][] }[] = [
  { title: '随手记几句', kinds: ['jotting'] },
  { title: '做完手边的事', kinds: ['todo', 'habit'] },
  { title: '留一点时间给自己', kinds: ['workout', 'practice'] },
]

/** The parts of the day, each with the hour at which it ends. The last one is for records without a time. */
const PARTS_OF_DAY = [
  ['凌晨', '05'],
  ['上午', '12'],
  ['下午', '18'],
  ['晚上', '24'],
  ['这一天', '99'],
] as const

/** The title for what most of the entries are about. */
function titleOf(entries: readonly Entry[]): string {
  const counts = THEMES.map(({ kinds }) => entries.filter(({ kind }) => kinds.includes(kind)).length)
  return THEMES[counts.indexOf(Math.max(...counts))]!.title
}

const LAYOUTS = {
  paragraphs: (entries: readonly Entry[]): Section[] => [{ entries }],
  sections: (entries: readonly Entry[]): Section[] =>
    THEMES.map(({ title, kinds }) => ({
      // The user's own words have no heading. Otherwise all diaries in a list would begin with the same one.
      heading: kinds.includes('jotting') ? undefined : `## ${title}`,
      entries: entries.filter(({ kind }) => kinds.includes(kind)),
    })),
  timeline: (entries: readonly Entry[], timeOf: TimeOf): Section[] =>
    PARTS_OF_DAY.map(([part, end], at) => {
      const start = PARTS_OF_DAY[at - 1]?.[1] ?? ''
      const within = entries.filter(({ moment }) => {
        const time = timeOf(moment) ?? '98'
        return time >= start && time < end
      })
      return { heading: `## ${part} · ${titleOf(within)}`, entries: within }
    }),
}

/** How each style introduces the day's finished todos, habits, workouts and relaxation exercises. */
const STYLES = {
  natural: { todo: '完成了', habit: '打了卡：', workout: '练了', practice: '静下来做了' },
  simple: { todo: '完成：', habit: '打卡：', workout: '运动：', practice: '静心：' },
  literary: {
    todo: '清单上划去了',
    habit: '日历上又添一笔：',
    workout: '身体也有它的时间：',
    practice: '也留了片刻给呼吸：',
  },
  /** The style of posts on 小红书: each entry is a short line. */
  xiaohongshu: { todo: '今天完成', habit: '今天打卡', workout: '今天运动', practice: '今天静心' },
}

export function composeDay(
  entries: readonly Entry[],
  timeOf: TimeOf,
  look: DiaryLook,
): { content: string; headings: string[] } {
  const layOut = LAYOUTS[look.diaryLayout!] ?? LAYOUTS.sections
  const sections = layOut(entries, timeOf).filter((section) => section.entries.length)
  const paragraphs = sections.flatMap((section) => [section.heading, ...writeEntries(section.entries, look)])
  return {
    content: paragraphs.filter(Boolean).join('\n\n'),
    headings: sections.flatMap(({ heading }) => heading ?? []),
  }
}

/** The user's own words come first. */
function writeEntries(entries: readonly Entry[], look: DiaryLook): string[] {
  const jottings = entries.flatMap(({ kind, words }) => (kind === 'jotting' ? words : []))
  const style = STYLES[look.diaryStyle!] ?? STYLES.natural
  const isInLines = style === STYLES.xiaohongshu
  const deeds = Object.entries(style).flatMap(([deed, before]) => {
    const done = entries.filter(({ kind }) => kind === deed)
    const names = namesOf(done).map(([name, rest]) => emphasise(name, look) + rest)
    if (!names.length) return []
    return isInLines ? [before, ...names.map((name) => `✓ ${name}`)].join('\n') : `${before}${names.join('、')}。`
  })
  return [...jottings, deeds.join(isInLines ? '\n\n' : '')]
}

/** Something that was done several times is named once, with its total time. */
function namesOf(deeds: readonly Entry[]): [name: string, time: string][] {
  const seconds = new Map<string, number>()
  for (const deed of deeds) seconds.set(deed.words, (seconds.get(deed.words) ?? 0) + (deed.seconds ?? 0))
  return [...seconds].map(([name, sum]) => [name, sum < 30 ? '' : `（${Math.round(sum / 60)} 分钟）`])
}

/** Escapes markdown, so that the name "3*4" keeps its star. */
export const withoutMarkdown = (name: string): string => name.replace(/[\\`*_<[\]]|==|~~|%%/g, '\\$&')

function emphasise(name: string, { diaryBold, diaryUnderline, diaryHighlight }: DiaryLook): string {
  const words = withoutMarkdown(name)
  const underlined = diaryUnderline ? `<u>${words}</u>` : words
  const highlighted = diaryHighlight ? `==${underlined}==` : underlined
  if (diaryBold !== false) return `**${highlighted}**`
  // Without any emphasis, quotation marks show where the name begins and ends.
  return highlighted === words ? `「${words}」` : highlighted
}
