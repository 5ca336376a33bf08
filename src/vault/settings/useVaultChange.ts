import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { useBusy } from '@/ui/form/useBusy'

/**
 * Runs a change of the space's settings. A failure is shown in a toast, and also above the sections, where it stays.
 */
export function useVaultChange(onError: (text?: string) => void, failed: string, logged: string) {
  const { isBusy, run } = useBusy()
  const change = (work: () => Promise<unknown>) =>
    run(async () => {
      onError()
      try {
        await work()
      } catch (failure) {
        appLogger.error(logged, { error: failureText(failure) })
        onError(messageOf(failure, failed))
        throw failure
      }
    }, failed)
  return { isBusy, change }
}
