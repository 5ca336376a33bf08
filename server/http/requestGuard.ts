/** Runs before all API routes. Refuses requests from other websites, and bodies that are too large. */
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { errorBody } from './errors.ts'

const MEGABYTE = 1024 * 1024
/**
 * Requests that upload files may be larger than others, but only if they have a Content-Length. Otherwise the server
 * would have to read the whole file into memory to measure it.
 */
const FILES = /^\/api\/(upload|media)\//
/**
 * URLs with a signature, which need no other permission. The `Origin` header isn't checked for them, because pages in a
 * sandboxed frame send `null`.
 */
const SIGNED = /^\/api\/(media\/|(api\/)?oss\/image$)/
/**
 * Matches pages from this computer with any port, because the phone app and the page of `npm run dev` don't have the
 * server's port.
 */
export const THIS_COMPUTER = /^(https?|capacitor):\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/

/**
 * A cookie identifies the user here. So other pages on this computer are refused, because they could submit the form
 * without the user's consent.
 */
const CONSENT = '/api/wechat/agree'

const limitTo = (maxSize: number) =>
  bodyLimit({ maxSize, onError: (c) => c.json(errorBody('内容太大，无法保存', 'TOO_LARGE'), 413) })

export function createRequestGuard() {
  const [records, files] = [limitTo(20 * MEGABYTE), limitTo(1024 * MEGABYTE)]
  return new Hono()
    .use(async (c, next) => {
      const origin = c.req.header('Origin')
      const isOwn = !origin || origin.replace(/^\w+:\/\//, '') === c.req.header('Host')
      const isNear = THIS_COMPUTER.test(origin ?? '') && c.req.path !== CONSENT
      if (isOwn || isNear || SIGNED.test(c.req.path)) return next()
      return c.json(errorBody('这个网页不能使用本地服务器', 'FOREIGN_ORIGIN'), 403)
    })
    .use((c, next) => (FILES.test(c.req.path) && c.req.header('Content-Length') ? files : records)(c, next))
}
