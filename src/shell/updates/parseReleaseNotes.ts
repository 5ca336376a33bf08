export interface ReleaseNote {
  /** The type of change, if the note names it in brackets. */
  tag?: string
  text: string
}

const BULLETS = /^[-•·\s]+/
// Matches the shortest possible tag. A longer one could include brackets later in the line.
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
