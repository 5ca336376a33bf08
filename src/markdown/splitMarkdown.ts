import { isAudioUrl } from '@/markdown/media/mediaAddresses'

export type DiagramPart = { kind: 'text'; text: string } | { kind: 'diagram'; code: string }

const OPENING_FENCE = /^[ \t]{0,3}(`{3,})([^`]*)$/
const isBlank = (line: string | undefined): boolean => line !== undefined && !line.trim()

function trimBlankLines(lines: string[], side: 'start' | 'end'): string[] {
  const rest = [...lines]
  while (isBlank(side === 'start' ? rest[0] : rest[rest.length - 1])) {
    if (side === 'start') rest.shift()
    else rest.pop()
  }
  return rest
}

function closingLine(lines: readonly string[], from: number, fence: string): number {
  const closing = new RegExp(`^[ \\t]{0,3}\`{${fence.length},}[ \\t]*\\r?$`)
  for (let at = from; at < lines.length; at++) if (closing.test(lines[at]!)) return at
  return -1
}

/** Splits a text into diagrams and the text between them. A diagram that is still being written stays text. */
export function splitDiagramBlocks(text: string): DiagramPart[] {
  if (!text.includes('```')) return [{ kind: 'text', text }]
  const lines = text.split('\n')
  const parts: ({ lines: string[] } | { code: string })[] = []
  let open: string[] = []
  for (let at = 0; at < lines.length; at++) {
    const [, fence = '', words = ''] = OPENING_FENCE.exec(lines[at]!.replace(/\r$/, '')) ?? []
    const end = fence ? closingLine(lines, at + 1, fence) : at
    // The code block isn't closed yet, so the rest of the text contains no complete diagram.
    if (end < 0) {
      open.push(...lines.slice(at))
      break
    }
    if (words.trim().toLowerCase() === 'mermaid') {
      const code = lines.slice(at + 1, end).map((line) => line.replace(/\r$/, ''))
      parts.push({ lines: open }, { code: code.join('\n') })
      open = []
    } else open.push(...lines.slice(at, end + 1))
    at = end
  }
  parts.push({ lines: open })
  const result = parts.flatMap((part, index): DiagramPart[] => {
    if ('code' in part) return [{ kind: 'diagram', code: part.code }]
    const start = index ? trimBlankLines(part.lines, 'start') : part.lines
    const rest = index < parts.length - 1 ? trimBlankLines(start, 'end') : start
    return rest.length ? [{ kind: 'text', text: rest.join('\n') }] : []
  })
  return result.length ? result : [{ kind: 'text', text }]
}

export interface MarkdownImageRef {
  alt: string
  src: string
}

export interface MarkdownSegment {
  type: 'text' | 'images'
  content: string[]
  images: MarkdownImageRef[]
  /** Stays the same while the text grows, so that React keeps the segment's elements. */
  stableId: string
}

const FENCE = /^ {0,3}(`{3,}(?!.*`)|~{3,}(?!.*[^\s -}]))/

/** The code fence that is open after `line`; empty outside of code. */
export function fenceAfter(fence: string, line: string): string {
  const mark = FENCE.exec(line)?.[1] ?? ''
  if (!fence) return mark
  return mark.startsWith(fence) && line.trim() === mark ? '' : fence
}

/** A line that contains only a picture. A title may follow the address. */
const PICTURE_LINE = /^!\[([^\]]*)\]\(([^)]+?)(?:\s+(?:"[^"]*"|'[^']*'))?\)$/

function readPicture(line: string): MarkdownImageRef | null {
  const match = line.includes('![') ? PICTURE_LINE.exec(line.trim()) : null
  return match && !isAudioUrl(match[2]!) ? { alt: match[1]!, src: match[2]! } : null
}

/** The same picture may appear more than once in a text, so its id may need a number. */
function pictureId(segments: readonly MarkdownSegment[], src: string): string {
  const id = `img-${src.slice(-40)}`
  const same = segments.filter(({ stableId }) => stableId === id || stableId.startsWith(`${id}#`)).length
  return same ? `${id}#${same}` : id
}

/**
 * Separates pictures from text. Neighbouring lines that contain only a picture become one segment. Blank lines between
 * them are ignored.
 */
export function splitMarkdownImageRuns(markdown: string): MarkdownSegment[] {
  const segments: MarkdownSegment[] = []
  let fence = ''
  for (const line of markdown.split('\n')) {
    const picture = fence ? null : readPicture(line)
    fence = fenceAfter(fence, line)
    const last = segments[segments.length - 1]
    if (!picture) {
      if (last?.type === 'text') last.content.push(line)
      else segments.push({ type: 'text', content: [line], images: [], stableId: `txt-${segments.length}` })
      continue
    }
    const before = segments[segments.length - 2]
    if (last?.type === 'text' && before?.type === 'images' && last.content.every(isBlank)) {
      before.content.push(...last.content)
      segments.pop()
    }
    const run = segments[segments.length - 1]
    if (run?.type === 'images') {
      run.content.push(line)
      run.images.push(picture)
    } else
      segments.push({ type: 'images', content: [line], images: [picture], stableId: pictureId(segments, picture.src) })
  }
  segments.forEach((segment, index) => {
    if (segment.type !== 'text') return
    if (segments[index - 1]) segment.content = trimBlankLines(segment.content, 'start')
    if (segments[index + 1]) segment.content = trimBlankLines(segment.content, 'end')
  })
  return segments.length ? segments : [{ type: 'text', content: [], images: [], stableId: 'txt-empty' }]
}

const LIST_ITEM = /^(?:[-*+]|\d{1,9}[.)])[ \t]/
/**
 * A list with more characters than this is cut between its items. Otherwise a long list in a growing reply would be
 * parsed as a whole at each step.
 */
const LONG_BLOCK = 1500

/**
 * Cuts a text into blocks that can be parsed separately. While a reply grows, only the last ones change, so all others
 * are neither parsed nor rendered again.
 */
export function* markdownBlocks(text: string): Generator<string> {
  let start = 0
  let fence = ''
  let isList = false
  let wasBlank = false
  for (let at = 0; at < text.length;) {
    const next = text.indexOf('\n', at)
    const end = next < 0 ? text.length : next
    const line = text.slice(at, end)
    const isCode = fence !== ''
    fence = fenceAfter(fence, line)
    if (isCode) wasBlank = false
    else if (isBlank(line)) wasBlank = true
    else {
      const isItem = LIST_ITEM.test(line)
      const startsAnew = /^\S/.test(line) && (wasBlank ? !(isList && isItem) : false)
      const cutsLongList = isList && isItem && at - start > LONG_BLOCK
      if (at > start && (startsAnew || cutsLongList)) {
        yield text.slice(start, at)
        start = at
        isList = isItem
      } else if (at === start) isList = isItem
      wasBlank = false
    }
    at = end + 1
  }
  if (start < text.length) yield text.slice(start)
}
