import { isRefusal } from './ApiError'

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

/**
 * Does what must not be done twice. Without an answer the request may have taken effect all the same: `look` asks the
 * server, and gives what came of it, or something falsy where nothing did. Then, or after a refusal, the failure is
 * thrown; where looking fails too, an `UnknownOutcome`, whose message says so to the user.
 */
export async function doOnce<Done, Found>(
  write: () => Promise<Done>,
  look: () => Promise<Found>,
  unknown?: string,
): Promise<Done | NonNullable<Found>> {
  try {
    return await write()
  } catch (failure) {
    if (isRefusal(failure)) throw failure
    const found = await look().catch(() => {
      throw new UnknownOutcome(unknown, failure)
    })
    if (!found) throw failure
    return found
  }
}

/** For a request that may be sent twice: the second answer tells what came of the first. */
export async function doAgain<Done>(write: () => Promise<Done>): Promise<Done> {
  // An answer may be empty.
  const send = async () => ({ answer: await write() })
  return (await doOnce(send, send)).answer
}
