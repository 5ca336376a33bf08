/** A part of a video. Fractions of seconds are allowed. */
export interface VideoChapter {
  startSec: number
  endSec: number
  description: string
}

const TIME = String.raw`\d{1,2}:\d{2}(?::\d{2})?`
const RANGE = new RegExp(String.raw`^[-*+•]\s*(${TIME})\s*(?:->|[-–—~至到→])\s*(${TIME})\s*[:：,，。.]?\s*(.*)$`)
const MOMENT = new RegExp(String.raw`^[-*+•]\s*(${TIME})\s*[:：,，]?\s+(.+)$`)

/** Parses mm:ss or h:mm:ss. 75:00 is not a valid time. */
function parseClockTime(text: string): number | undefined {
  const [seconds = 0, minutes = 0, hours = 0] = text.split(':').map(Number).reverse()
  return seconds > 59 || minutes > 59 ? undefined : hours * 3600 + minutes * 60 + seconds
}

function parseLine(line: string): VideoChapter | undefined {
  const [, from, to, title] = RANGE.exec(line) ?? []
  const [, at, moment] = from ? [] : (MOMENT.exec(line) ?? [])
  const times = [from ?? at, to ?? at].map((time) => parseClockTime(time ?? '99:99'))
  const description = (title ?? moment ?? '').trim()
  const [one, other] = times
  if (one === undefined || other === undefined || !description) return undefined
  return { startSec: Math.min(one, other), endSec: Math.max(one, other), description }
}

/** Finds the chapters that a description lists line by line, for videos without stored chapters. */
export const parseTimeAxisText = (text = ''): VideoChapter[] =>
  text
    .split('\n')
    .flatMap((line) => parseLine(line.trim()) ?? [])
    .sort((a, b) => a.startSec - b.startSec)

export const chapterIndexAt = (seconds: number, chapters: readonly VideoChapter[]): number =>
  chapters.findIndex(({ startSec, endSec }) => startSec <= seconds && seconds < endSec)
