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
  // React may create this element again while its text is fading in. The negative delay then continues the fade,
  // instead of starting it again. The delay must not change afterwards, or the fade would jump.
  const [animationDelay] = useState(() => `${Math.min(0, startedAt - performance.now())}ms`)
  return (
    <span className="md-fade-in" style={{ animationDelay }}>
      {text}
    </span>
  )
}
