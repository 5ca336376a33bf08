/**
 * A browser that loses the connection before the answer sends the same request again, a payment too. It gets the first
 * answer, and nothing is done twice, or refused because it is done already.
 */
import type { MiddlewareHandler } from 'hono'
import type { SignedIn } from './session.ts'

const REMEMBERED = 100

export function answerOnce(): MiddlewareHandler<SignedIn> {
  const answers = new Map<string, Promise<Response | undefined>>()
  return async (c, next) => {
    const id = c.req.header('X-Trace-Id')
    if (['GET', 'HEAD'].includes(c.req.method) || !id) return next()
    const key = `${c.var.userId} ${id} ${c.req.path}`
    const first = await answers.get(key)
    if (first) return first.clone()
    // A stream ends with its listener; a copy would keep it running. What failed may work the next time.
    const isWhole = () => c.res.ok && c.res.headers.get('Content-Type')?.startsWith('application/json')
    const answer = next().then(() => (isWhole() ? c.res.clone() : undefined))
    answers.set(key, answer)
    for (const oldest of answers.keys()) {
      if (answers.size <= REMEMBERED) break
      answers.delete(oldest)
    }
    await answer
  }
}
