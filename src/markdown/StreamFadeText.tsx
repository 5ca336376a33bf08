import { useState } from 'react'
import type { StreamFade } from './streamFades'

/** A text whose newly added parts fade in. */
export function StreamFadeText({ text, fades }: { text: string; fades: readonly StreamFade[] }) {
  if (!fades.length) return text
  const first = fades[0]!.start
  const last = fades[fades.length - 1]!.end
  return (
    <>
      {text.slice(0, first)}
      {fades.map(({ start, end, startedAt }) => (
        <FadingSpan key={`${start}-${startedAt}`} startedAt={startedAt} text={text.slice(start, end)} />
      ))}
      {text.slice(last)}
    </>
  )
}

function FadingSpan({ text, startedAt }: { text: string; startedAt: number }) {
  // An earlier span may already have begun to fade in this text. The negative delay continues that fade. A later change
  // of the delay would make the fade jump, so it is computed only once.
  const [animationDelay] = useState(() => `${Math.min(0, startedAt - performance.now())}ms`)
  return (
    <span className="md-fade-in" style={{ animationDelay }}>
      {text}
    </span>
  )
}
