import { useMemo } from 'react'

/** The limits for one part of a text. Only parts near the screen are laid out, or a long text would block the page. */
const LINES = 100
const CHARS = 5_000
/** The approximate number of characters in a row on the screen. */
const ROW_CHARS = 60

interface Part {
  text: string
  /** The estimated height in rows, used until the part is laid out. */
  rows: number
}

/** Splits a text into parts. A line that is too long for one part continues in the next. */
function partsOf(text: string): Part[] {
  const parts: Part[] = []
  let open: string[] = []
  let chars = 0
  let rows = 0
  const close = () => {
    if (open.length) parts.push({ text: open.join('\n'), rows })
    open = []
    chars = rows = 0
  }
  for (const line of text.split(/\r\n?|\n/))
    for (let at = 0; at === 0 || at < line.length; at += CHARS) {
      const piece = line.slice(at, at + CHARS)
      if (open.length === LINES || chars + piece.length > CHARS) close()
      open.push(piece)
      chars += piece.length
      rows += Math.ceil(piece.length / ROW_CHARS) || 1
    }
  close()
  return parts
}

export function PlainText({ text }: { text: string }) {
  const parts = useMemo(() => partsOf(text), [text])
  return (
    <pre className="font-mono text-sm wrap-anywhere whitespace-pre-wrap">
      {parts.map((part, at) => (
        <span
          key={at}
          className="block [content-visibility:auto]"
          style={{ containIntrinsicHeight: `auto ${part.rows}lh` }}
        >
          {/* Browsers don't show the last line break of a block, so one is added. Otherwise an empty last line
              would be missing. */}
          {`${part.text}\n`}
        </span>
      ))}
    </pre>
  )
}
