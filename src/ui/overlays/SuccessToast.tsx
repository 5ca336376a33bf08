import { CircleCheck } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'

const SHOWN_MS = 2_000

interface SuccessToastProps {
  message: string
  visible: boolean
  onClose: () => void
}

/** A one-line success message that disappears by itself. */
export function SuccessToast({ message, visible, onClose }: SuccessToastProps) {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!visible) return
    const timer = setTimeout(() => close(), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [visible])
  if (!visible) return null
  return (
    <p
      role="status"
      data-surface="overlay"
      className="fixed bottom-[calc(var(--mobile-tabbar-height)+5rem)] left-1/2 z-toast flex -translate-x-1/2 animate-[fade-in_300ms] items-center gap-2 rounded-card px-3.5 py-2 text-sm whitespace-nowrap"
    >
      <CircleCheck size={18} className="text-success" aria-hidden />
      {message}
    </p>
  )
}
