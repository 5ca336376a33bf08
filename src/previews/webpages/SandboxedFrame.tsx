import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Button } from '@/ui/form/Button'
import { guardFocus, isInSecret } from './focusGuard'

interface SandboxedFrameProps {
  title: string
  /** The document that `sandboxPage` has created. */
  page: string
  sandbox: string
  onLoad?: () => void
  className?: string
}

/**
 * The iframe for a foreign page. If the page takes the keyboard focus while the user types elsewhere, the iframe is
 * removed until the user asks for it. It is also removed while the user types a password, because even a hidden iframe
 * could take the focus and read the password.
 */
export function SandboxedFrame({ title, page, sandbox, onLoad, className }: SandboxedFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [isAway, setIsAway] = useState(() => isInSecret(document.activeElement))
  /** Whether the page has taken the focus. If so, only the user can bring the iframe back. */
  const hasStolen = useRef(false)

  const takeAway = useEffectEvent(() => {
    if (!isAway) flushSync(() => setIsAway(true))
  })
  const followFocus = useEffectEvent(({ target }: FocusEvent) => {
    // `takeAway` uses `flushSync`, which fails while React is rendering. React may have set this focus itself
    // (`autoFocus`), so `takeAway` is called after the rendering.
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
