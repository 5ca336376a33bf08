import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'

interface Busy {
  /** For the `busy` of the button that was pressed. */
  isBusy: boolean
  /**
   * Does what a press asks for, and refuses the next press until that has ended. A failure is told by a toast, in the
   * given words unless it has its own. Without words the caller tells it. True when it has worked and the screen is
   * still there: what was opened meanwhile must not be closed.
   */
  run: (work: () => Promise<unknown>, failed?: string) => Promise<boolean>
}

export function useBusy(): Busy {
  const [isBusy, setIsBusy] = useState(false)
  // Two presses may come before the button is drawn again.
  const isRunning = useRef(false)
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  const run: Busy['run'] = async (work, failed) => {
    if (isRunning.current) return false
    isRunning.current = true
    setIsBusy(true)
    let hasWorked = false
    try {
      await work()
      hasWorked = true
    } catch (failure) {
      appLogger.error(`[Action] ${failed ?? '操作失败'}`, { error: failureText(failure) })
      if (failed) toast.error(messageOf(failure, failed))
    }
    isRunning.current = false
    setIsBusy(false)
    return hasWorked && isShown.current
  }
  return { isBusy, run }
}
