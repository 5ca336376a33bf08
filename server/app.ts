/** The server's API: all routes under /api. */
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { etag, RETAINED_304_HEADERS } from 'hono/etag'
import { authRoutes, smsRoutes } from './accounts/auth.ts'
import { wechatBindingRoutes, wechatRoutes } from './accounts/wechat.ts'
import { keepCardsUpToDate } from './assistant/savedCards.ts'
import { FEATURES } from './features.ts'
import { ApiError, errorBody, isDiskFull } from './http/errors.ts'
import { withFaults } from './http/faults.ts'
import { byContent, idempotentRequests } from './http/idempotentRequests.ts'
import { imageRoutes } from './media/images.ts'
import { mediaFileRoutes, signUrlRoutes } from './media/mediaFiles.ts'
import { uploadRoutes } from './media/uploads.ts'
import { missingServiceRoutes } from './missingServices.ts'
import { assistantRoutes } from './resources/assistantServices.ts'
import { chatRoutes } from './resources/chat.ts'
import { chatHistoryRoutes } from './resources/chatHistory.ts'
import { dailyDigestRoutes } from './resources/dailyDigest.ts'
import { diaryRoutes } from './resources/diaries.ts'
import { goalRoutes } from './resources/goals.ts'
import { messageRoutes } from './resources/messages.ts'
import { noteRoutes } from './resources/notes.ts'
import { searchRoutes } from './resources/search.ts'
import { publicRoutes, publicShareRoutes } from './resources/shares.ts'
import { shellRoutes } from './resources/shell.ts'
import { tagRoutes } from './resources/tags.ts'
import { testSwitchRoutes } from './resources/testSwitch.ts'
import { todoRoutes } from './resources/todos.ts'
import { trackingRoutes } from './resources/tracking.ts'
import { userRoutes } from './resources/users.ts'
import { readUserId, requireUser, type SignedIn } from './session.ts'
import type { World } from './World.ts'

const HEADERS =
  'Authorization Content-Type Range X-Trace-Id X-Session-Id X-Platform X-Device-Id X-Vault-Token X-Velmorine-Revision'

export function createApi(world: World) {
  const api = new Hono<SignedIn>()
  const missing = new Set<string>()

  if (world.testSwitch) api.route('/_test', testSwitchRoutes(world))
  api.use(
    cors({
      origin: '*',
      allowHeaders: HEADERS.split(' '),
      exposeHeaders: ['Content-Disposition', 'Content-Range', 'ETag', 'X-Velmorine-Revision'],
    }),
  )
  api.use(withFaults(world.faults, (authorization) => readUserId(world, authorization)))
  // Browsers would otherwise cache every response on disk, where it stays readable after the user signs out or locks
  // the private space.
  api.use(async (c, next) => {
    await next()
    const { headers } = c.res
    if (!headers.has('Cache-Control') && !headers.has('ETag')) c.header('Cache-Control', 'no-store')
  })
  api.onError((error, c) => {
    if (error instanceof ApiError) return c.json(errorBody(error.message, error.code), error.status)
    // Not a 4xx status: a device takes that as a final refusal of its record, and doesn't keep it for a retry.
    if (isDiskFull(error)) return c.json(errorBody('服务器的磁盘满了，没有存下来', 'DISK_FULL'), 507)
    console.error(`${c.req.method} ${c.req.path}`, error)
    return c.json(errorBody('服务器内部错误', 'INTERNAL'), 500)
  })

  // Routes that need no sign-in
  const wechat = wechatRoutes(world)
  api.get('/healthz', (c) => c.json({ ok: true }))
  api.post('/logs/report', (c) => c.json({ message: 'ok' }))
  // This server has no updates for the phone app.
  api.get('/app/live-update', (c) => c.body(null, 204))
  api.get('/app/update-manifest', (c) => c.json({ android: { required: false } }))
  for (const path of ['/auth/*', '/sms/*', '/wechat/*']) api.use(path, idempotentRequests(byContent))
  api.route('/auth', wechatBindingRoutes(world, wechat))
  api.route('/auth', authRoutes(world))
  api.route('/sms', smsRoutes(world))
  api.route('/wechat', wechat.routes)
  api.route('/media', mediaFileRoutes(world))
  api.route('/public', publicRoutes(world))

  for (const { openRoutes } of FEATURES) if (openRoutes) api.route('/', openRoutes(world))

  api.use(requireUser(world))
  api.use(idempotentRequests())
  // Devices load these whole lists at each start. An unchanged list is answered with 304 and not sent again.
  const retainedHeaders = [...RETAINED_304_HEADERS, 'access-control-allow-origin']
  for (const list of ['/diaries', '/todos', '/goals']) api.use(list, etag({ retainedHeaders }))
  if (!world.testSwitch) api.route('/', missingServiceRoutes(world))
  for (const { routes } of FEATURES) if (routes) api.route('/', routes(world))
  keepCardsUpToDate(world, Object.assign({}, ...FEATURES.map(({ cardRecords }) => cardRecords)))
  api.route('/users/me', userRoutes(world))
  api.route('/diaries', diaryRoutes(world))
  api.route('/goals', goalRoutes(world))
  api.route('/', todoRoutes(world))
  api.route('/tags', tagRoutes(world))
  api.route('/messages/public-shares', publicShareRoutes(world))
  api.route('/messages', messageRoutes(world))
  api.route('/notes', noteRoutes(world))
  api.route('/ai', chatRoutes(world))
  api.route('/ai', chatHistoryRoutes(world))
  api.route('/ai', assistantRoutes(world))
  api.route('/upload', uploadRoutes(world))
  api.route('/images', imageRoutes(world))
  // The app calls these routes with the path /api/oss. Its base URL may already end in /api, and then the path contains
  // /api twice.
  for (const path of ['/oss', '/api/oss']) api.route(path, signUrlRoutes(world))
  api.route('/search', searchRoutes(world))
  api.route('/tracking', trackingRoutes(world))
  api.route('/daily-digest', dailyDigestRoutes(world))
  api.route('/', shellRoutes(world))

  api.all('*', (c) => {
    const call = `${c.req.method} ${c.req.path}`
    if (!missing.has(call)) world.print(`没有这个接口：${call}`)
    missing.add(call)
    return c.json(errorBody(`没有这个接口：${c.req.path}`, 'NOT_FOUND'), 404)
  })
  return api
}
