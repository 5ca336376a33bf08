/** Simulates slow requests, error responses and lost connections for tests. */
import type { HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { MiddlewareHandler } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { errorBody } from './errors.ts'

export interface Fault {
  /** The beginning of the path below /api: "/diaries" also matches "/diaries/17". */
  path: string
  method?: string
  /** Only requests of this user. */
  userId?: string
  /** How many requests are affected. Without it, all are. */
  times?: number
  /** How long the request has to wait first, in milliseconds. */
  delay?: number
  /** The status of an error response. */
  status?: number
  code?: string
  message?: string
  /** Loses the connection in place of a response. */
  drop?: boolean
  /** The request takes effect first, and only its response is lost. */
  applied?: boolean
}

export class Faults {
  private active: Fault[] = []

  /** Returns a function that removes the fault. */
  add(fault: Fault): () => void {
    const own = { ...fault }
    this.active.push(own)
    return () => {
      this.active = this.active.filter((other) => other !== own)
    }
  }

  clear() {
    this.active = []
  }

  list(): readonly Fault[] {
    return this.active
  }

  take(method: string, path: string, userId: string | undefined): Fault | undefined {
    const fault = this.active.find(
      (each) =>
        (path === each.path || path.startsWith(each.path.replace(/\/?$/, '/'))) &&
        (!each.method || each.method === method) &&
        (!each.userId || each.userId === userId),
    )
    if (fault?.times !== undefined && --fault.times <= 0) this.active = this.active.filter((each) => each !== fault)
    return fault
  }
}

/** Runs before everything else, even the sign-in check, so it reads the user from the token itself. */
export function withFaults(
  faults: Faults,
  readUserId: (authorization?: string) => Promise<string | undefined>,
): MiddlewareHandler {
  return async (c, next) => {
    if (!faults.list().length) return next()
    const path = c.req.path.replace(/^\/api(?=\/)/, '')
    const fault = faults.take(c.req.method, path, await readUserId(c.req.header('Authorization')))
    if (fault?.delay) await new Promise((resolve) => setTimeout(resolve, fault.delay))
    if (!fault || (!fault.drop && !fault.status)) return next()
    if (fault.applied) await next()
    c.res = undefined
    if (fault.drop) {
      const connection = (c.env as Partial<HttpBindings> | undefined)?.outgoing
      connection?.destroy()
      // Tests call the server without a real connection. Their `fetch` treats `Response.error()` as a lost connection.
      c.res = connection ? RESPONSE_ALREADY_SENT : Response.error()
    } else {
      c.res = c.json(
        errorBody(fault.message ?? '服务暂时不可用', fault.code ?? 'FAULT'),
        fault.status as ContentfulStatusCode,
      )
    }
  }
}
