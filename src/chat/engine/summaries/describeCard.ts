import type { ChatCardData, ChatCardType } from '@/chat/engine/cards/types'

type Part = string | number | false | null | undefined

interface Entry {
  title?: string
  text?: string
  name?: string
  comment?: string
}

/** The fields of cards that can be read aloud. All are optional, because cards come from the server. */
interface SpokenCard extends Entry {
  description?: string
  content?: string
  summary?: string
  reason?: string
  goalTitle?: string
  filename?: string
  deleted?: boolean
  durationSeconds?: number
  progress?: number
  daysLeft?: number
  keyResults?: Entry[]
  todos?: Entry[]
  items?: Entry[]
  folders?: Entry[]
  moves?: unknown[]
  privates?: unknown[]
  topic?: string
  resolution?: { summary?: string; advice?: string; actions?: Entry[] }
  step?: string
  error?: string
  durationSec?: number
  intro?: string
  book?: { title?: string; author?: string; reason?: string }
  articles?: Entry[]
  scheduleText?: string
  overdueDays?: number
  handled?: boolean
  frequencyType?: string
  weeklyTarget?: number
  category?: string
  stepCount?: number
  plannedSeconds?: number
  artist?: string
  folderCount?: number
  fileCount?: number
  financeType?: string
  amount?: number | string
  subCategory?: string
}

/** Puts a label before a text. Returns nothing if there is no text. */
const labelled = (label: string, text: string | undefined): Part => text && label + text

const list = (label: string, entries: readonly Entry[] | null | undefined): Part =>
  labelled(
    label,
    (entries ?? [])
      .map(({ title, text, name }) => title ?? text ?? name)
      .filter(Boolean)
      .join('、'),
  )

function formatSpokenDuration(seconds = 0): string {
  const whole = Math.max(0, Math.round(seconds))
  const minutes = Math.floor(whole / 60)
  if (!minutes) return `${whole} 秒`
  return whole % 60 ? `${minutes} 分 ${whole % 60} 秒` : `${minutes} 分钟`
}

const PARTS: Record<ChatCardType, (card: SpokenCard) => readonly Part[]> = {
  // These cards aren't read aloud: a placeholder, and questions that the user has to answer on the screen.
  diary_pending: () => [],
  job_question: () => [],
  diary: ({ content }) => [content],
  goal: ({ title, description, progress, keyResults, daysLeft = 0 }) => [
    labelled('目标', title),
    description,
    Number.isFinite(progress) && `当前进度 ${Math.round(progress!)}%`,
    list('关键成果：', keyResults),
    daysLeft > 0 && `还剩 ${daysLeft} 天`,
  ],
  todo: ({ todos }) => [list('待办：', todos)],
  goal_change_proposal: ({ goalTitle, items, reason }) => [
    goalTitle && `目标${goalTitle}的调整建议`,
    list('将移除这些关键成果：', items),
    labelled('理由是：', reason),
  ],
  drive_change_proposal: ({ summary, folders = [], moves = [], privates = [] }) => [
    labelled('网盘整理方案：', summary),
    list(`新建 ${folders.length} 个目录：`, folders),
    moves.length && `移动 ${moves.length} 个文件`,
    privates.length && `${privates.length} 个文件移入私密空间`,
  ],
  team: ({ topic, resolution }) => [
    labelled('智囊团讨论了', topic),
    resolution?.summary,
    labelled('建议：', resolution?.advice),
    list('行动项：', resolution?.actions),
  ],
  webpage: ({ deleted, title }) => [deleted ? '这个网页已经删除' : labelled('AI 生成的网页：', title)],
  agent_progress: ({ title, step, progress = 0, error }) => [
    title,
    labelled('当前阶段：', step),
    `进度 ${Math.round(progress)}%`,
    labelled('失败原因：', error),
  ],
  meditation: ({ title, description, durationSeconds }) => [
    title,
    description,
    durationSeconds && `时长 ${formatSpokenDuration(durationSeconds)}`,
  ],
  call: ({ durationSec, summary }) => [`通话记录，时长 ${formatSpokenDuration(durationSec)}`, summary],
  daily_digest: ({ intro, book, articles = [] }) => [
    intro,
    book?.title && `今日推荐${book.title}${book.author ? `，作者${book.author}` : ''}`,
    book?.reason,
    ...articles.map(({ title, comment }) => [title, comment].filter(Boolean).join('：')),
  ],
  schedule_task: ({ title, scheduleText }) => [title, labelled('执行计划：', scheduleText)],
  breakthrough: ({ title, goalTitle, overdueDays = 0, reason, handled }) => [
    labelled('卡点突破：', title),
    goalTitle || '临时待办',
    `已逾期 ${overdueDays} 天`,
    reason,
    handled && '已突破',
  ],
  habit: ({ name, frequencyType, weeklyTarget }) => [
    labelled('习惯打卡：', name),
    frequencyType === 'weekly' ? `每周 ${weeklyTarget} 次` : '每天',
  ],
  workout: ({ title, category, stepCount = 0, plannedSeconds }) => [
    title,
    category,
    `${stepCount} 个动作，约 ${formatSpokenDuration(plannedSeconds)}`,
  ],
  audio: ({ filename }) => [labelled('音频：', filename)],
  music: ({ title, filename, artist }) => [labelled('音乐：', title || filename), artist],
  directory: ({ deleted, name, folderCount = 0, fileCount = 0 }) =>
    deleted ? ['这个文件夹已经删除'] : [labelled('文件夹：', name), `${folderCount} 个文件夹、${fileCount} 个文件`],
  finance: ({ financeType, amount, category, subCategory, description }) => [
    `${financeType === 'income' ? '收入' : '支出'} ${amount} 元`,
    category,
    subCategory,
    description,
  ],
}

/** Removes fields with null, which the server sends for unknown values. Defaults apply only to undefined fields. */
const withoutNulls = (card: ChatCardData): SpokenCard =>
  Object.fromEntries(Object.entries(card).filter(([, value]) => value !== null))

/** Describes a card as a text that can be read aloud. */
export const describeCard = (card: ChatCardData): string =>
  (PARTS[card.type]?.(withoutNulls(card)) ?? [])
    .map((part) => (typeof part === 'string' ? part.trim().replace(/[。；;，,、：:\s]+$/, '') : ''))
    .filter(Boolean)
    .join('。')
