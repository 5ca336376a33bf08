/**
 * A browser that loses the connection before the answer sends the same request again, a payment too. It gets the first
 * answer, and nothing is done twice, or refused because it is done already.
 */
import { createHash } from 'node:crypto'
import type { Context, MiddlewareHandler } from 'hono'
import type { SignedIn } from '../session.ts'

const REMEMBERED = 100

type Asker = (c: Context<SignedIn>) => string | undefined | Promise<string | undefined>

const writer: Asker = (c) => (['GET', 'HEAD'].includes(c.req.method) ? undefined : c.var.userId)

/**
 * Before the sign-in there is no user yet. The answer opens an account, so only the very same request gets it again, with
 * its code or password. A GET counts too: that of WeChat uses up a code.
 */
export const newcomer: Asker = async (c) =>
  createHash('sha256')
    .update(JSON.stringify([c.req.method, c.req.url, c.req.header('Authorization'), await c.req.text()]))
    .digest('hex')

/** `asker` says whose answer it is, or nothing where asking again does no harm. */
export function answerOnce(asker = writer): MiddlewareHandler<SignedIn> {
  const answers = new Map<string, Promise<Response | undefined>>()
  return async (c, next) => {
    const id = c.req.header('X-Trace-Id')
    const whose = id && (await asker(c))
    if (!whose) return next()
    const key = `${whose} ${id} ${c.req.path}`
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
