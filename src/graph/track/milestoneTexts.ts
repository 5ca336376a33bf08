import { BookOpen, NotebookPen, PenLine, SquareCheck, Target, type LucideIcon } from 'lucide-react'
import { memorySegmentHref } from '@/core/pages/pageSegments'
import { truncateText } from '@/core/text/plainText'
import type { Milestone } from '@/services/MilestonesApi'

export const MILESTONE_CATEGORIES: Readonly<Record<string, { label: string; color: string }>> = {
  milestone: { label: '星轨节点', color: 'var(--graph-northstar)' },
  achievement: { label: '成就达成', color: 'var(--graph-northstar)' },
  turning_point: { label: '转折点', color: 'var(--primary)' },
  habit_breakthrough: { label: '习惯突破', color: 'var(--graph-ambient)' },
  emotion: { label: '情绪高光', color: 'var(--graph-ambient)' },
  learning: { label: '学习成长', color: 'var(--primary)' },
}
export const DEFAULT_CATEGORY = 'milestone'
export const categoryOf = (category: string) =>
  MILESTONE_CATEGORIES[category] ?? MILESTONE_CATEGORIES[DEFAULT_CATEGORY]!

interface Source {
  label: string
  icon: LucideIcon
  href?: (id: string) => string
}

const NOTE: Source = { label: '随记', icon: NotebookPen, href: () => memorySegmentHref('timeline', { explicit: true }) }
const SOURCES: Readonly<Record<string, Source>> = {
  note: NOTE,
  diary: { label: '日记', icon: BookOpen, href: (id) => `/diary-detail?id=${encodeURIComponent(id)}` },
  goal: { label: '目标', icon: Target, href: (id) => `/goal-detail?id=${encodeURIComponent(id)}` },
  todo: { label: '待办', icon: SquareCheck, href: () => '/todos' },
  manual: { label: '手动', icon: PenLine },
}

/** The record that a milestone was created from, with a link to it. */
export function sourceOf({ sourceType, sourceId }: Milestone): { label: string; icon: LucideIcon; href?: string } {
  const { label, icon, href } = SOURCES[sourceType] ?? NOTE
  return { label, icon, href: sourceId ? href?.(sourceId) : undefined }
}

const MAX_TAGS = 3
const TAG_LENGTH = 12

export function parseTags(text: string): string[] {
  const pieces = text.split(/[,，、\s]+/).map((piece) => truncateText(piece, TAG_LENGTH, ''))
  return [...new Set(pieces.filter(Boolean))].slice(0, MAX_TAGS)
}
