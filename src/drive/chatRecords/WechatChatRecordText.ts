/** Parses the text of a forwarded conversation. The server uses this file too, so it must not use browser APIs. */

export type WechatMediaKind = 'image' | 'video' | 'audio' | 'file' | 'other'

export interface WechatMediaMarker {
  kind: WechatMediaKind
  /** May be empty. */
  filename: string
  /** For example [图片] */
  marker: string
}

type WechatRecordBlock = { type: 'text'; text: string } | { type: 'media'; media: WechatMediaMarker }

export interface ParsedWechatMessage {
  id: string
  /** May be empty. */
  sender: string
  timeText: string
  /** Null when there is no such time, as on 30 February. */
  timestamp: Date | null
  blocks: WechatRecordBlock[]
}

export interface ParsedWechatRecord {
  messages: ParsedWechatMessage[]
  participants: string[]
  firstTimestamp: Date | null
  lastTimestamp: Date | null
}

const MARKERS = new Map<string, WechatMediaKind>([
  ['图片', 'image'],
  ['视频', 'video'],
  ['语音', 'audio'],
  ['音频', 'audio'],
  ['文件', 'file'],
])
for (const label of '表情 动画表情 链接 名片 位置 红包 转账 小程序 视频号 音乐 聊天记录'.split(' '))
  MARKERS.set(label, 'other')

/**
 * Spaces around the file name are trimmed afterwards. Matching them in the pattern would cause very slow backtracking
 * on a long run of spaces.
 */
const MEDIA_LINE = /^\[([^[\]\r\n]{1,16})\]([^]*)/
const TIME_LINE = /^\d{4}年\d{1,2}月\d{1,2}日\s+\d{1,2}:\d{2}(?::\d{2})?$/
const COLON_LINE = /^[^:：]{1,24}[:：]\s*\S/
const TIMESTAMP_PREFIX = /^\[?\d{4}\s*[-/.年]\s*\d{1,2}\s*[-/.月]\s*\d{1,2}/
const BULLET = '·'

/** A small archive can unpack to many millions of line breaks. No real conversation comes near this limit. */
const MAX_LINES = 300_000

/**
 * After this many parts of one message, further markers such as [图片] are kept as text. A real message has only one
 * part: a file or some text.
 */
const MAX_BLOCKS = 40
/**
 * The maximum length of a message's text. Real messages are shorter, and rendering megabytes of text at once would
 * block the app for minutes.
 */
export const MAX_TEXT_LENGTH = 20_000
const MAX_NAME_LENGTH = 1000

const cut = (text: string, most: number): string => (text.length > most ? `${text.slice(0, most)}…` : text)

const linesOf = (text: string): string[] => text.replace(/^\uFEFF/, '').split(/\r\n?|\n/, MAX_LINES + 1)

const readMarker = (line: string): WechatMediaMarker | null => {
  const [, label = '', filename = ''] = MEDIA_LINE.exec(line) ?? []
  const kind = MARKERS.get(label)
  return kind ? { kind, filename: cut(filename.trim(), MAX_NAME_LENGTH), marker: `[${label}]` } : null
}

export function decodeWechatRecordText(bytes: Uint8Array): string {
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes.subarray(2))
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes.subarray(2))
  const text = new TextDecoder().decode(bytes)
  const broken = (candidate: string) => candidate.split('\uFFFD').length
  if (broken(text) === 1) return text
  try {
    const other = new TextDecoder('gbk').decode(bytes)
    return broken(other) < broken(text) ? other : text
  } catch {
    return text
  }
}

function readTime(text: string): Date | null {
  const written = text.match(/\d+/g)!.map(Number)
  const [year = 0, month = 0, day, hour, minute, second = 0] = written
  const time = new Date(year, month - 1, day, hour, minute, second)
  const days = [time.getFullYear(), time.getMonth() + 1, time.getDate()]
  const read = [...days, time.getHours(), time.getMinutes(), time.getSeconds()]
  return written.every((part, at) => part === read[at]) ? time : null
}

function readBlocks(lines: readonly string[]): WechatRecordBlock[] {
  const blocks: WechatRecordBlock[] = []
  let words: string[] = []
  const close = () => {
    const text = withoutEmptyEnds(words).join('\n')
    if (text) blocks.push({ type: 'text', text: cut(text, MAX_TEXT_LENGTH) })
    words = []
  }
  for (const line of lines) {
    const media = blocks.length < MAX_BLOCKS && readMarker(line.trim())
    if (!media) words.push(line)
    else {
      close()
      blocks.push({ type: 'media', media })
    }
  }
  close()
  return blocks
}

/**
 * Returns the messages of a conversation; null if it has none or too many lines. A message starts with a line with the
 * sender's name, followed by a line with the time.
 */
export function parseWechatRecordText(text: string): ParsedWechatRecord | null {
  const lines = linesOf(text)
  if (lines.length > MAX_LINES) return null
  const isTime = (line: string | undefined) => line !== undefined && TIME_LINE.test(line.trim())
  const starts = lines.flatMap((line, at) => (line.trim().startsWith(BULLET) && isTime(lines[at + 1]) ? at : []))
  const messages = starts.map((start, at) => {
    const timeText = lines[start + 1]!.trim()
    return {
      id: `wechat-record-${at}`,
      sender: cut(lines[start]!.trim().slice(1).trim(), MAX_NAME_LENGTH),
      timeText,
      timestamp: readTime(timeText),
      blocks: readBlocks(lines.slice(start + 2, starts[at + 1])),
    }
  })
  if (!messages.length) return null
  const times = messages.flatMap(({ timestamp }) => timestamp ?? []).sort((a, b) => Number(a) - Number(b))
  const participants = [...new Set(messages.map(({ sender }) => sender))]
  return { messages, participants, firstTimestamp: times[0] ?? null, lastTimestamp: times.at(-1) ?? null }
}

/** Lists the media that the text mentions, and whether it contains any other text. */
export function scanWechatRecordMedia(text: string): { media: WechatMediaMarker[]; hasText: boolean } {
  const lines = linesOf(text).map((line) => line.trim())
  const media: WechatMediaMarker[] = []
  let hasText = false
  for (let at = 0; at < lines.length; at += 1) {
    const line = lines[at]!
    if (!line || TIME_LINE.test(line)) continue
    const isBullet = line.startsWith(BULLET)
    const marker = readMarker(isBullet ? line.slice(1).trim() : line)
    if (marker) media.push(marker)
    else if (isBullet && TIME_LINE.test(lines[at + 1] ?? '')) at += 1
    else hasText = true
  }
  return { media, hasText }
}

export function countWechatRecordLines(text: string) {
  const lines = linesOf(text).flatMap((line) => line.trim() || [])
  const count = (test: (line: string) => boolean) => lines.filter(test).length
  const isTime = (line: string) => TIME_LINE.test(line)
  return {
    nonEmptyLines: lines.length,
    bulletLines: count((line) => line.startsWith(BULLET)),
    timeLines: count(isTime),
    colonLines: count((line) => !isTime(line) && COLON_LINE.test(line)),
    timestampPrefixLines: count((line) => TIMESTAMP_PREFIX.test(line)),
  }
}

function withoutEmptyEnds(lines: readonly string[]): string[] {
  const isFull = (line: string) => line.trim() !== ''
  const first = lines.findIndex(isFull)
  const last = lines.length - [...lines].reverse().findIndex(isFull)
  return first < 0 ? [] : lines.slice(first, last)
}

const isTimeLike = (line: string): boolean =>
  TIME_LINE.test(line.trim()) || (TIMESTAMP_PREFIX.test(line.trim()) && /\d{1,2}:\d{2}/.test(line))

/** Returns the text of a single forwarded message, or null if there are several. */
export function extractWechatSingleMessageText(text: string): string | null {
  const { bulletLines, colonLines, timestampPrefixLines } = countWechatRecordLines(text)
  if (bulletLines > 1 || (!bulletLines && (colonLines > 1 || timestampPrefixLines > 1))) return null
  const lines = withoutEmptyEnds(linesOf(text))
  const [first, second] = lines
  if (first === undefined) return null
  const rest = first.trim().replace(/^·\s*/, '')
  if (second === undefined) return rest || null
  const isBullet = first.trim().startsWith(BULLET)
  const skipped = isBullet ? (isTimeLike(second) ? 2 : 0) : isTimeLike(first) ? 1 : 0
  const body = isBullet && !skipped ? [rest, ...lines.slice(1)] : lines.slice(skipped)
  return withoutEmptyEnds(body).join('\n').trim() || null
}
