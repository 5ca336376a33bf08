/**
 * A browser that loses the connection before the response repeats the request by itself, even a payment. It gets the
 * first response again, so nothing is done twice, and nothing is refused because it is already done.
 */
import { createHash } from 'node:crypto'
import type { Context, MiddlewareHandler } from 'hono'
import type { SignedIn } from '../session.ts'

const REMEMBERED = 100

type Identify = (c: Context<SignedIn>) => string | undefined | Promise<string | undefined>

const byUser: Identify = (c) => (['GET', 'HEAD'].includes(c.req.method) ? undefined : c.var.userId)

/**
 * For sign-in requests, which have no user id yet. The response signs the user in, so it is only sent again if the
 * whole request is the same, with the same code or password. Responses to GET requests are stored too, because the
 * sign-in with WeChat is a GET request with a code that works only once.
 */
export const byContent: Identify = async (c) =>
  createHash('sha256')
    .update(JSON.stringify([c.req.method, c.req.url, c.req.header('Authorization'), await c.req.text()]))
    .digest('hex')

/**
 * `identify` returns a key for the sender, so that nobody gets the response for somebody else. If it returns
 * `undefined`, the request can be repeated without harm, and its response isn't stored.
 */
export function idempotentRequests(identify = byUser): MiddlewareHandler<SignedIn> {
  const answers = new Map<string, Promise<Response | undefined>>()
  return async (c, next) => {
    const id = c.req.header('X-Trace-Id')
    const owner = id && (await identify(c))
    if (!owner) return next()
    const key = `${owner} ${id} ${c.req.path}`
    const first = await answers.get(key)
    if (first) return first.clone()
    // Event streams aren't stored: a copy would keep them running after the client has left. Errors aren't either: a
    // retry may succeed.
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
