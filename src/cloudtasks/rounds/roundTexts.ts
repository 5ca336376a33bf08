/** Icons, headlines and other texts that describe the rounds of a task. */
import {
  FilePenLine,
  FilePlus,
  Eye,
  Globe,
  ListChecks,
  MessageCircleQuestionMark,
  Search,
  SquareTerminal,
  Wrench,
  type LucideIcon,
} from 'lucide-react'
import type { JobActivity, JobActivityItem, RemoteJob } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses } from '@/services/remoteJobStatus'

type ToolCategory = 'create' | 'edit' | 'read' | 'search' | 'command' | 'plan' | 'web' | 'ask' | 'other'

interface Tools {
  icon: LucideIcon
  /** Matches the names of the tools in this category. */
  begins: RegExp
  /**
   * Steps of such a category stay visible when selectKeyActivityItems shortens the list.
   */
  isKey?: boolean
  count: (calls: number) => string
}

/** A tool belongs to the first category whose pattern matches its name. */
export const TOOLS: Readonly<Record<ToolCategory, Tools>> = {
  create: { icon: FilePlus, begins: /^(write|create)/i, isKey: true, count: (n) => `已创建 ${n} 个文件` },
  edit: {
    icon: FilePenLine,
    begins: /^(edit|multiedit|str_replace|apply_patch|patch)/i,
    isKey: true,
    count: (n) => `编辑 ${n} 个文件`,
  },
  read: { icon: Eye, begins: /^(read|view|cat|open)/i, count: (n) => `读取 ${n} 个文件` },
  search: { icon: Search, begins: /^(grep|glob|search|find|ls|list)/i, count: (n) => `搜索 ${n} 次文件` },
  command: {
    icon: SquareTerminal,
    begins: /^(bash|shell|exec|run|cmd|terminal)/i,
    count: (n) => `执行 ${n} 条命令`,
  },
  plan: { icon: ListChecks, begins: /^(todo|plan)/i, isKey: true, count: (n) => `更新 ${n} 次计划` },
  web: {
    icon: Globe,
    begins: /^(web|fetch|browser|playwright|puppeteer|navigate|goto|screenshot)/i,
    isKey: true,
    count: (n) => `浏览 ${n} 次网页`,
  },
  ask: {
    icon: MessageCircleQuestionMark,
    begins: /^(ask|question|prompt_user)/i,
    isKey: true,
    count: (n) => (n > 1 ? `对用户提问 ${n} 次` : '对用户提问'),
  },
  other: { icon: Wrench, begins: /(?:)/, count: (n) => `调用 ${n} 次工具` },
}
/**
 * Follows the order in which TOOLS is written, which decides both the first match for a tool name
 * and the order of the parts in a summary. `other` must stay last, because its pattern matches
 * every name.
 */
const CATEGORIES = Object.keys(TOOLS) as ToolCategory[]

/**
 * The patterns are tied to the start of the name only, so "web_search" is `web`, "search_web" is
 * `search` and "runner" is `command`. A blank name matches nothing and falls back to `other`.
 */
export const toolCategoryOf = (toolName = ''): ToolCategory =>
  CATEGORIES.find((category) => toolName.trim() && TOOLS[category].begins.test(toolName.trim())) ?? 'other'

/**
 * Makes a whole number of at least 0 from an unchecked value: '2' gives 2, 2.7 gives 2, and -4,
 * 'x' and undefined give 0.
 */
const countOf = (value: unknown): number => Math.max(0, Math.floor(Number(value)) || 0)

const summarizeActivityStats = (stats: JobActivity['stats'] = {}): string =>
  CATEGORIES.filter((category) => countOf(stats[category]))
    .map((category) => TOOLS[category].count(countOf(stats[category])))
    .join('，')

export function parseStepNumber(text: string | null | undefined): number | null {
  // Without a match this is NaN, which fails the comparison below just as step 0 does, so both
  // give null.
  const step = Number(/第\s*(\d+)\s*步/.exec(text ?? '')?.[1])
  return step > 0 ? step : null
}

/** The round was paused because its questions weren't answered in time. */
export const isConfirmTimeoutPause = ({ status, error }: Pick<RemoteJob, 'status' | 'error'>): boolean =>
  status === 'paused' && !!error?.includes('等待确认超时')

const isWorking = ({ status }: Pick<RemoteJob, 'status'>): boolean => status === 'claimed' || status === 'running'

export function roundHeadline(job: RemoteJob, activity: JobActivity | null | undefined): string {
  const summary = summarizeActivityStats(activity?.stats)
  // Counted tool calls win over the status, so even a failed round shows what it did.
  if (summary) return summary
  const { status, currentStep } = job
  switch (status) {
    case 'queued':
      return '排队中 · 前面的任务完成后自动开始'
    case 'waiting_input':
      return '等待你登录'
    case 'waiting_question':
      return '等待你确认'
    case 'done':
      return '本轮执行已完成'
    case 'paused':
      return isConfirmTimeoutPause(job) ? '等待你确认' : '本轮执行已暂停'
    case 'failed':
      return '本轮执行未完成'
    case 'canceled':
      return '本轮执行已取消'
    default:
      // Claimed, running and unknown statuses end here. A step text with a dot, such as "第 3 步 ·
      // 正在编写代码", is replaced by a general headline, and stepLabelOf supplies the "第 3 步".
      return currentStep?.includes('·') ? '正在执行任务' : (currentStep ?? '正在准备执行环境')
  }
}

/** "第 3 步", unless the headline already says so. */
export function stepLabelOf(job: RemoteJob, headline: string): string | undefined {
  const step = isWorking(job) && parseStepNumber(job.currentStep)
  const label = step ? `第 ${step} 步` : undefined
  return label === headline ? undefined : label
}

/**
 * An active round counts even before its first step; one that has ended needs at least one item or
 * a count above 0.
 */
export const hasRoundActivity = ({ status, activity }: RemoteJob): boolean =>
  ActiveJobStatuses.includes(status) ||
  !!activity?.items?.length ||
  Object.values(activity?.stats ?? {}).some((value) => Number(value) > 0)

const isKeyActivityItem = ({ status, kind, tool }: JobActivityItem): boolean =>
  status === 'error' || kind === 'think' || !!TOOLS[toolCategoryOf(tool)].isKey

/** The important steps of a round. The running step is always one of them. */
export function selectKeyActivityItems(items: readonly JobActivityItem[]) {
  const last = items.at(-1)
  // Compares by identity, so only the last item gets in by running: of think, read, read and a
  // running bash, the first and last are kept and 2 are hidden.
  const key = items.filter((item) => isKeyActivityItem(item) || (item === last && item.status === 'running'))
  // If nothing is important, the last item stands in, so the result is empty only for an empty
  // list.
  const shown = key.length || !last ? key : [last]
  return { items: shown, hidden: items.length - shown.length }
}

/** 0 B, 12 B, 1.5 KB, 170.0 MB */
export function formatEgressBytes(bytes: number | null | undefined): string {
  if (!bytes || bytes <= 0) return '0 B'
  if (bytes < 1024) return `${bytes} B`
  const kilobytes = bytes / 1024
  // MB is the largest unit here, so 2 GB reads "2048.0 MB".
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`
}
