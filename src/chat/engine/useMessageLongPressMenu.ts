import { useEffect, useRef, useState } from 'react'

const LONG_PRESS_MS = 600

/** Opens a message's menu when a finger rests on it. */
export function useMessageLongPressMenu() {
  const [activeMessageId, setActiveMessageId] = useState<string | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const handleEnd = () => clearTimeout(timer.current)
  useEffect(() => handleEnd, [])
  return {
    activeMessageId,
    handleStart: (messageId: string) => {
      handleEnd()
      timer.current = setTimeout(() => {
        setActiveMessageId(messageId)
        navigator.vibrate?.(50)
      }, LONG_PRESS_MS)
    },
    handleEnd,
    close: () => setActiveMessageId(null),
  }
}
