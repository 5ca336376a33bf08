import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'

interface Busy {
  /** For the `busy` prop of the button. */
  isBusy: boolean
  /**
   * Runs `work`, and ignores further calls until it has ended. If `work` fails, a toast shows the failure's own
   * message, or else the text `failed`. If `failed` is left out, there is no toast, and the caller has to report the
   * failure. Resolves to true if `work` succeeded and the component is still mounted. Otherwise the caller must not
   * close anything: another screen may be open by now.
   */
  run: (work: () => Promise<unknown>, failed?: string) => Promise<boolean>
}

export function useBusy(): Busy {
  const [isBusy, setIsBusy] = useState(false)
  // A ref, because a second press may come before the button is rendered as busy.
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
