import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { messageOf } from '@/core/text/messageOf'

/**
 * Shows a toast with what has failed and the reason, if it is known. If the request may have worked, the toast says
 * that instead.
 */
export function showFailureToast(failed: string, failure: unknown, id?: string | number): void {
  const outcome = outcomeText(failure, failed)
  toast.error(outcome, { id, description: outcome === failed ? messageOf(failure, '') || undefined : undefined })
}

/** Shows the failure and rethrows it, so the caller's sheet stays open with the user's input. */
export async function withFailureToast<T>(failed: string, work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (failure) {
    showFailureToast(failed, failure)
    throw failure
  }
}
