interface HighlightedProps {
  text: string
  keyword: string
}

/** A text in which the keyword is highlighted. */
export function Highlighted({ text, keyword }: HighlightedProps) {
  const wanted = keyword.trim().toLowerCase()
  const lower = text.toLowerCase()
  // Some characters have another length in lower case. The wrong letters would then be highlighted, so none are.
  if (!wanted || lower.length !== text.length) return text
  const pieces = lower.split(wanted)
  let at = 0
  return pieces.map((piece, index) => {
    const plain = text.slice(at, at + piece.length)
    const found = text.slice(at + piece.length, at + piece.length + wanted.length)
    at += piece.length + wanted.length
    return (
      <span key={index}>
        {plain}
        {index < pieces.length - 1 && (
          <mark className="rounded-sm bg-primary-soft px-0.5 font-semibold text-foreground">{found}</mark>
        )}
      </span>
    )
  })
}
