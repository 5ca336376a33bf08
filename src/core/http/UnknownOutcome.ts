/** A request got no answer, and the server can't be asked what came of it. */
export class UnknownOutcome extends Error {
  override name = 'UnknownOutcome'

  constructor(
    message = '没有等到服务器的答复，可能已经完成，请稍后查看',
    readonly cause?: unknown,
  ) {
    super(message)
  }
}

/** For a write whose failure has words of its own: what may have been done must not be told as failed. */
export const outcomeText = (failure: unknown, failed: string): string =>
  failure instanceof UnknownOutcome ? failure.message : failed
