import { messageOf } from '../text/messageOf'
import { isNotFound } from './ApiError'

/** No response has arrived, and it can't be found out whether the server has carried out the request. */
export class UnknownOutcome extends Error {
  override name = 'UnknownOutcome'

  constructor(
    message = '没有等到服务器的答复，可能已经完成，请稍后查看',
    readonly cause?: unknown,
  ) {
    super(message)
  }
}

/**
 * The message for a failed write: `failed`, which may suggest trying again. A write that may have succeeded must not be
 * reported as failed. If another device has deleted the record, the message says that it doesn't exist.
 */
export const outcomeText = (failure: unknown, failed: string): string =>
  failure instanceof UnknownOutcome || isNotFound(failure) ? messageOf(failure, failed) : failed
