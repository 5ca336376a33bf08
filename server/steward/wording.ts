/** How 小汐 puts what it brings up by itself. */
import type { Todo } from '../resources/todos.ts'
import { daysBetween } from '../userClock.ts'

/** Never the same as on the day before. */
export const ofDay = (day: string, texts: readonly string[]): string =>
  texts[Math.abs(daysBetween('2026-01-01', day)) % texts.length]!

/** One line, and apart from the words around it. */
export const quoted = (title: string): string => `「${title.replace(/\s+/g, ' ').trim()}」`

const MOST_NAMED = 3

/** 「一」、「二」、「三」等 5 个 */
export function named(titles: readonly string[], unit: string): string {
  const first = titles.slice(0, MOST_NAMED).map(quoted).join('、')
  return titles.length > MOST_NAMED ? `${first}等 ${titles.length} ${unit}` : first
}

export function helloAt(time: string): string {
  const hour = Number(time.slice(0, 2))
  return hour < 5 ? '这么晚还没睡呀' : hour < 11 ? '早上好' : hour < 18 ? '下午好' : '晚上好'
}

/** Todos as they are told: those without a time come last. */
export const byTime = (a: Todo, b: Todo): number => (a.time ?? '99').localeCompare(b.time ?? '99') || a.order - b.order

export const daysLeftText = (days: number): string => ['今天到期', '明天到期'][days] ?? `还有 ${days} 天到期`
