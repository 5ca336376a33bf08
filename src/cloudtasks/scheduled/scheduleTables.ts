/** The options for a scheduled task, and the templates. */
import {
  CalendarCheck,
  CalendarRange,
  Dumbbell,
  Moon,
  Newspaper,
  Sunrise,
  Target,
  Wallet,
  type LucideIcon,
} from 'lucide-react'
import { WEEKDAYS } from '@/core/text/dateTexts'
import type { TaskSchedule } from '@/services/ScheduleTasksApi'

type Options<Value> = readonly { value: Value; label: string }[]

export const SCHEDULE_EVENT_TYPES: Options<string> = [
  { value: 'todo.completed', label: '完成待办' },
  { value: 'todo.overdue', label: '待办逾期' },
  { value: 'goal.updated', label: '目标更新' },
  { value: 'goal.completed', label: '目标完成' },
  { value: 'diary.created', label: '写完日记' },
  { value: 'note.created', label: '记录随记' },
  { value: 'health.synced', label: '健康同步' },
  { value: 'health.workout_completed', label: '完成训练' },
  { value: 'app.inactive', label: '久未打开' },
]
export const SCHEDULE_COOLDOWN_MINUTES = [30, 60, 180] as const
export const SCHEDULE_FREQUENCIES: Options<string> = [
  { value: 'daily', label: '每天' },
  { value: 'weekly', label: '每周' },
  { value: 'monthly', label: '每月' },
]
export const SCHEDULE_WEEKDAYS: Options<number> = [
  { value: 1, label: '一' },
  { value: 2, label: '二' },
  { value: 3, label: '三' },
  { value: 4, label: '四' },
  { value: 5, label: '五' },
  { value: 6, label: '六' },
  { value: 0, label: '日' },
]
export const SCHEDULE_MONTH_PRESETS: readonly { label: string; months: readonly number[] }[] = [
  { label: '不限月份', months: [] },
  { label: '每季度', months: [1, 4, 7, 10] },
  { label: '每半年', months: [1, 7] },
]

const RUN_STATUSES: Partial<Record<string, { label: string; tone: 'good' | 'bad' | 'plain' }>> = {
  success: { label: '成功', tone: 'good' },
  failed: { label: '失败', tone: 'bad' },
  skipped: { label: '跳过', tone: 'plain' },
}
/** An unknown status from a newer server is shown as it is. */
export const runStatusLook = (status: string) => RUN_STATUSES[status] ?? { label: status, tone: 'plain' as const }

/** Initial values of a new task. */
export interface SchedulePreset extends TaskSchedule {
  title: string
  requirement: string
}

interface ScheduleTemplate extends TaskSchedule {
  id: string
  icon: LucideIcon
  name: string
  hint: string
  requirement: string
}

export const SCHEDULE_TEMPLATES: readonly ScheduleTemplate[] = [
  {
    id: 'ai-daily-brief',
    icon: Newspaper,
    name: 'AI 每日早报',
    hint: '早上把 AI 行业今天该知道的事摆到眼前',
    requirement: [
      '帮我做一份「AI 每日早报」。先联网检索最近 24 小时的 AI 行业动态，再严格按下面格式输出，不要开场白、不要解释规则：',
      '# M月D日 AI 早报',
      '> 一句话总结今天最值得知道的事（30 字内，要有信息量）',
      '## 今日重点',
      '- **事件标题**：两句话说清发生了什么、为什么重要（共 3 条，按重要性排序，末尾附来源链接）',
      '## 大厂与产品动态',
      '- 一句话动态 + 一句点评（3-5 条）',
      '## 对你的启示',
      '> 结合我关注的 AI 产品与开发方向，给一条今天就能做的具体行动',
      '---',
      '*由 AI 管家整理 · 共 N 条*',
    ].join('\n'),
    frequency: 'daily',
    time: '08:00',
  },
  {
    id: 'morning-brief',
    icon: Sunrise,
    name: '晨间三件事',
    hint: '早上把今天最该先做的事摆到眼前',
    requirement: '结合我今天的待办和目标，告诉我今天最值得先做的三件事，分别说明为什么是它们，最后送一句打气的话。',
    frequency: 'daily',
    time: '07:30',
  },
  {
    id: 'night-journal',
    icon: Moon,
    name: '睡前记一笔',
    hint: '夜里提醒记录今天，顺手摘出关键词',
    requirement: '提醒我写今天的日记。如果我已经写了，就从今天的内容里挑出 2-3 个关键词，问我今天最想留住哪一刻。',
    frequency: 'daily',
    time: '22:00',
  },
  {
    id: 'weekly-goal-review',
    icon: Target,
    name: '每周目标复盘',
    hint: '周日晚上把进展和卡点摊开看一遍',
    requirement:
      '帮我复盘本周目标：列出每个目标的完成进度、本周推进最多的一件事、当前最大的卡点，并给出下周优先推进的两件事。',
    frequency: 'weekly',
    time: '20:00',
    daysOfWeek: [0],
  },
  {
    id: 'habit-check',
    icon: CalendarCheck,
    name: '打卡补漏',
    hint: '晚上看看哪些习惯今天还没打卡',
    requirement: '检查我今天还有哪些习惯没打卡，列出来提醒我补上；如果全部完成，就认真夸我一句。',
    frequency: 'daily',
    time: '21:00',
  },
  {
    id: 'workout-days',
    icon: Dumbbell,
    name: '训练日提醒',
    hint: '训练日傍晚提醒今天练什么，别一拖再拖',
    requirement: '提醒我今天该训练了。结合我最近练过的部位，建议今天练哪一块、大概多长时间，练完后再问我感受如何。',
    frequency: 'weekly',
    time: '18:30',
    daysOfWeek: [1, 3, 5],
  },
  {
    id: 'monthly-finance',
    icon: Wallet,
    name: '月度收支小结',
    hint: '月初把上月支出结构和一条省钱建议给你',
    requirement: '汇总我上个月的收支：按分类列出支出占比，找出变化最大的三项，最后给一条具体可执行的省钱建议。',
    frequency: 'monthly',
    time: '10:00',
    dayOfMonth: 1,
  },
  {
    id: 'quarterly-review',
    icon: CalendarRange,
    name: '季度复盘',
    hint: '每个季度开头把目标推进和方向摊开复盘',
    requirement:
      '帮我做一次季度复盘：回顾本季度各目标的完成情况与关键进展，指出哪些偏离了预期、原因是什么，再给出下个季度最值得调整的三件事。',
    frequency: 'monthly',
    time: '20:00',
    dayOfMonth: 1,
    months: [1, 4, 7, 10],
  },
]

const ascending = (values: readonly number[] = []): number[] => [...values].sort((a, b) => a - b)
export const isSameChoice = (some: readonly number[], others: readonly number[]): boolean =>
  ascending(some).join() === ascending(others).join()

export function formatScheduleTemplateLabel(schedule: TaskSchedule): string {
  const { frequency, time, dayOfMonth = 1 } = schedule
  const days = ascending(schedule.daysOfWeek)
  const months = ascending(schedule.months)
  if (frequency === 'weekly' && days.length) return `每周${days.map((day) => WEEKDAYS[day]).join('、')} ${time}`
  if (frequency !== 'monthly') return `每天 ${time}`
  const preset = SCHEDULE_MONTH_PRESETS.find((each) => isSameChoice(each.months, months))
  const rhythm = !months.length ? '每月' : (preset?.label ?? `每年${months.join('、')}月`)
  return `${rhythm}${dayOfMonth}日 ${time}`
}
