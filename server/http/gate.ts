/** Stands before everything under /api: whose pages may ask, and how much a request may bring. */
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { refusalBody } from './refusals.ts'

const MEGABYTE = 1024 * 1024
/**
 * Parts of this path carry files. One without a length gets the room of a record: to be measured it is read into memory,
 * whoever sends it.
 */
const FILES = /^\/api\/(upload|media)\//
/** Signed addresses are a permission by themselves, and a page shown in a closed frame has no origin of its own. */
const SIGNED = /^\/api\/(media\/|(api\/)?oss\/image$)/
/** The phone app and the page of `npm run dev` have other ports or none. */
export const THIS_COMPUTER = /^(https?|capacitor):\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/

/** A cookie answers here for the user: any other page could press the button by itself. */
const CONSENT = '/api/wechat/agree'

const limitTo = (maxSize: number) =>
  bodyLimit({ maxSize, onError: (c) => c.json(refusalBody('内容太大，无法保存', 'TOO_LARGE'), 413) })

export function createGate() {
  const [records, files] = [limitTo(20 * MEGABYTE), limitTo(1024 * MEGABYTE)]
  return new Hono()
    .use(async (c, next) => {
      const origin = c.req.header('Origin')
      const isOwn = !origin || origin.replace(/^\w+:\/\//, '') === c.req.header('Host')
      const isNear = THIS_COMPUTER.test(origin ?? '') && c.req.path !== CONSENT
      if (isOwn || isNear || SIGNED.test(c.req.path)) return next()
      return c.json(refusalBody('这个网页不能使用本地服务器', 'FOREIGN_ORIGIN'), 403)
    })
    .use((c, next) => (FILES.test(c.req.path) && c.req.header('Content-Length') ? files : records)(c, next))
}
