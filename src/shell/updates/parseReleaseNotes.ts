export interface ReleaseNote {
  /** What kind of change it is, when the note says so in brackets. */
  tag?: string
  text: string
}

const BULLETS = /^[-•·\s]+/
// The shortest tag wins, or brackets later in the line would be drawn into it.
const TAGGED = /^[[【(（]?\s*([^\]]{1,6}?)\s*[\]】)）]\s*(.*)$/
const LAST_MARKS = /[。.；;，,、]+$/

export function parseReleaseNoteLine(line: string): ReleaseNote | null {
  const content = line.replace(BULLETS, '').trim()
  const [, tag, rest = content] = TAGGED.exec(content) ?? []
  const text = rest.trim().replace(LAST_MARKS, '')
  return text ? { tag: tag?.trim() || undefined, text } : null
}

export const parseReleaseNotes = (text: string): ReleaseNote[] =>
  text.split(/[\r\n；;]+/).flatMap((line) => parseReleaseNoteLine(line) ?? [])
