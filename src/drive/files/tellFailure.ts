import { toast } from 'sonner'
import { messageOf } from '@/core/text/messageOf'

/** Says what has failed, and below it the reason, where there are words for it. */
export const tellFailure = (failed: string, failure: unknown, id?: string | number): void =>
  void toast.error(failed, { id, description: messageOf(failure, '') || undefined })

/** Tells of a failure and throws it again: the caller's sheet stays open with what was entered. */
export async function orTellFailure<T>(failed: string, work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (failure) {
    tellFailure(failed, failure)
    throw failure
  }
}
