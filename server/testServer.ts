/**
 * The whole server in a test, in memory and without a network:
 *
 *   const server = createTestServer()
 *   vi.stubGlobal('fetch', server.fetch)
 *   const { token, user } = await server.signIn()
 */
import { Hono } from 'hono'
import { accountsOf } from './accounts/accounts.ts'
import { findOrCreateByPhone, signInAnswer } from './accounts/auth.ts'
import { createApi } from './app.ts'
import { tick } from './clock.ts'
import type { Fault } from './http/faults.ts'
import { createRequestGuard } from './http/requestGuard.ts'
import type { Model } from './model/connectModel.ts'
import type { Fields } from './storage/RecordStore.ts'
import { createMemoryWorld } from './World.ts'

export function createTestServer(model?: Model) {
  const world = { ...createMemoryWorld(), model }
  const app = new Hono().route('/api', createRequestGuard()).route('/api', createApi(world))

  return {
    world,
    /** Rejects like the browser's `fetch` when the connection is lost or the request is aborted. */
    async fetch(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
      const address = typeof input === 'string' ? new URL(input, 'http://127.0.0.1') : input
      const request = new Request(address, init)
      const { signal } = request
      signal.throwIfAborted()
      const aborted = new Promise<never>((_, reject) => {
        signal.addEventListener('abort', () => reject(signal.reason), { once: true })
      })
      aborted.catch(() => {})
      const response = await Promise.race([app.fetch(request), aborted])
      if (response.type === 'error') throw new TypeError('Failed to fetch')
      return response.body ? new Response(endOnAbort(response.body, signal), response) : response
    },
    /** Signs in without a code. The same phone number is the same user. */
    signIn: (phone = '13800000000') => signInAnswer(world, findOrCreateByPhone(world, phone)),
    /** Makes matching requests slow, fail or lose their connection. Returns a function that removes the fault. */
    fail: (fault: Fault) => world.faults.add(fault),
    /** The user's records in a table, oldest first. */
    records: <T extends object = Fields>(table: string, userId: string) => world.records.table<T>(table).all(userId),
    account: (id: string) => accountsOf(world).find(id),
    /** Runs the background work that is due, as the running server does every second. */
    tick: (now?: number) => tick(world, now),
    dispose: () => world.faults.clear(),
  }
}

function endOnAbort(body: ReadableStream<Uint8Array>, signal: AbortSignal): ReadableStream<Uint8Array> {
  const reader = body.getReader()
  return new ReadableStream({
    start(controller) {
      signal.addEventListener(
        'abort',
        () => {
          controller.error(signal.reason)
          void reader.cancel(signal.reason).catch(() => {})
        },
        { once: true },
      )
    },
    async pull(controller) {
      const { done, value } = await reader.read()
      if (signal.aborted) return
      if (done) controller.close()
      else controller.enqueue(value)
    },
    cancel: (reason) => reader.cancel(reason),
  })
}
