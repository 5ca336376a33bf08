import { useMemo } from 'react'

/** In each part. Only those near the screen are laid out: a long text at once would hold up the page for seconds. */
const LINES = 100

function partsOf(text: string): string[] {
  const lines = text.split(/\r\n?|\n/)
  const parts: string[] = []
  for (let at = 0; at < lines.length; at += LINES) parts.push(lines.slice(at, at + LINES).join('\n'))
  return parts
}

/** A text as it is, with its own lines. */
export function PlainText({ text }: { text: string }) {
  const parts = useMemo(() => partsOf(text), [text])
  return (
    <pre className="font-mono text-sm wrap-anywhere whitespace-pre-wrap">
      {parts.map((part, at) => (
        <span key={at} className="block [contain-intrinsic-height:auto_100lh] [content-visibility:auto]">
          {/* The last break of a block is not drawn; without it an empty last line would be missing. */}
          {`${part}\n`}
        </span>
      ))}
    </pre>
  )
}
