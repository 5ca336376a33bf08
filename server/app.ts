import { Hono } from 'hono'

/** Everything the app asks of its server, under /api. */
export function createApi() {
  const api = new Hono()
  api.get('/healthz', (c) => c.json({ ok: true }))
  api.all('*', (c) => {
    console.warn(`No answer yet: ${c.req.method} ${c.req.path}`)
    return c.json({ error: { message: `没有这个接口：${c.req.path}`, code: 'NOT_FOUND' } }, 404)
  })
  return api
}
