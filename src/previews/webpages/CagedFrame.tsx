import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Button } from '@/ui/form/Button'
import { guardFocus, isInSecret } from './focusGuard'

interface CagedFrameProps {
  title: string
  /** What `cagePage` has made. */
  page: string
  sandbox: string
  onLoad?: () => void
  className?: string
}

/**
 * The frame of a foreign page. One that takes the keyboard while the user writes beside it is taken away until it is
 * pressed, and so is every one while a password is typed: a frame that is merely hidden would still get the keys.
 */
export function CagedFrame({ title, page, sandbox, onLoad, className }: CagedFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [isAway, setIsAway] = useState(() => isInSecret(document.activeElement))
  /** It comes back by itself after a password, and never after a theft. */
  const hasStolen = useRef(false)

  const takeAway = useEffectEvent(() => {
    if (!isAway) flushSync(() => setIsAway(true))
  })
  const followFocus = useEffectEvent(({ target }: FocusEvent) => {
    // Not while React is at work, which may have set the focus itself.
    if (isInSecret(target as Element)) queueMicrotask(takeAway)
    else if (isAway && !hasStolen.current) setIsAway(false)
  })
  useEffect(() => {
    document.addEventListener('focusin', followFocus)
    return () => document.removeEventListener('focusin', followFocus)
  }, [])
  const handleTheft = useEffectEvent(() => {
    hasStolen.current = true
    takeAway()
  })
  useEffect(() => (frame.current ? guardFocus(frame.current, handleTheft) : undefined), [isAway])

  if (isAway)
    return (
      <div className="grid min-h-40 flex-1 place-items-center">
        <Button
          variant="secondary"
          onClick={() => {
            hasStolen.current = false
            setIsAway(false)
          }}
        >
          点按以使用此网页
        </Button>
      </div>
    )
  return (
    <iframe
      ref={frame}
      title={title}
      srcDoc={page}
      sandbox={sandbox}
      referrerPolicy="no-referrer"
      onLoad={onLoad}
      className={className}
    />
  )
}
