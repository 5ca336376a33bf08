import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { messageOf } from '@/core/text/messageOf'

/** Says what has failed, and below it the reason, where there are words for it; or that it may have worked. */
export function tellFailure(failed: string, failure: unknown, id?: string | number): void {
  const outcome = outcomeText(failure, failed)
  toast.error(outcome, { id, description: outcome === failed ? messageOf(failure, '') || undefined : undefined })
}

/** Tells of a failure and throws it again: the caller's sheet stays open with what was entered. */
export async function orTellFailure<T>(failed: string, work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (failure) {
    tellFailure(failed, failure)
    throw failure
  }
}
