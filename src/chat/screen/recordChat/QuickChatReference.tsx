/*
 * Shows a short reference to a diary: an icon and label that depend on its tags, the day, and the
 * beginning of its text without Markdown.
 */
import { BookOpen, Sparkles } from 'lucide-react'
import { useToday } from '@/core/activity/useToday'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import type { DiaryEntry } from '@/services/DiariesApi'

/**
 * Both the tag that marks such a diary and a part of the visible label.
 */
const INSIGHT = '星图洞察'
/**
 * Applied after the Markdown has been removed, so markup doesn't use up the limit.
 */
const EXCERPT_LENGTH = 120

/** The diary that a conversation is about, shown above the composer. */
export function QuickChatReference({ diary }: { diary: Pick<DiaryEntry, 'content' | 'date' | 'tags'> }) {
  const isInsight = diary.tags?.includes(INSIGHT)
  const Icon = isInsight ? Sparkles : BookOpen
  const label = isInsight ? `引用${INSIGHT}` : '引用日记'
  // Only the first ten characters are the day: "2026-03-12T21:00" becomes "2026-03-12". If the
  // label is empty, the separator is left out too.
  const day = formatDateKeyLabel(diary.date.slice(0, 10), useToday())
  return (
    <div
      role="group"
      aria-label={label}
      data-testid="quick-chat-reference"
      data-surface="raised"
      className="mb-2 flex gap-2.5 rounded-card px-3 py-2 text-sm"
    >
      <Icon size={16} aria-hidden className="mt-0.5 shrink-0 text-primary" />
      <div className="min-w-0">
        <p className="truncate text-xs text-muted-foreground">
          {label}
          {day && ` · ${day}`}
        </p>
        <p className="line-clamp-2 font-serif wrap-anywhere">
          {markdownToPlainText(diary.content).slice(0, EXCERPT_LENGTH)}
        </p>
      </div>
    </div>
  )
}
