import { dayName } from '@/core/text/calendarDays'
import { formatClockTime, formatDateKey } from '@/core/text/dateTexts'

/** Removes the markdown syntax of a line. */
const stripInlineMarkdown = (line: string): string =>
  line
    .replace(/^ {0,3}(?:#{1,6}|>+)\s*/, '')
    .replace(/!\[[^\]]*\]\([^)]*\)/g, '')
    .replace(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/(`{1,3})([^`]+)\1/g, '$2')
    .replace(/(\*\*|__|~~)(.+?)\1/g, '$2')
    .replace(/([*_])(.+?)\1/g, '$2')
    .replace(/\\([\\`*_{}[\]()#+\-.!>])/g, '$1')
    .trim()

const RULE = /^(?:-{3,}|\*{3,}|_{3,})$/
const HEADING = /^#{1,6}\s/

function firstParagraph(content: string): string {
  const kept: string[] = []
  for (const line of content.split(/\r?\n/).map((each) => each.trim())) {
    if (RULE.test(line)) break
    if (!line || HEADING.test(line)) {
      if (kept.length) break
      continue
    }
    const text = stripInlineMarkdown(line)
    if (text) kept.push(text)
  }
  return kept.join(' ').replace(/\s+/g, ' ').trim()
}

export function insightTitle(content: string): string {
  const heading = /^[ \t]*#[ \t]+(.+)$/m.exec(content)?.[1] ?? ''
  return stripInlineMarkdown(heading) || firstParagraph(content) || '星图洞察'
}

export function insightSummary(content: string, max = 140): string {
  const text = firstParagraph(content)
  return text.length > max ? `${text.slice(0, max).trimEnd()}…` : text
}

/** For example 今天 07:00, 昨天 07:00 or 3月9日 07:00, with the year if it isn't the current one. */
export const insightTimeLabel = (value: string, today: string): string =>
  `${dayName(formatDateKey(value), today)} ${formatClockTime(value)}`.trim()
