/** Starts the local server: the built app at "/", its API under "/api". */
import { spawnSync } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import type { Server } from 'node:http'
import { extname, resolve } from 'node:path'
import { serve, upgradeWebSocket } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { WebSocketServer } from 'ws'
import { createApi } from './app.ts'
import { callSocket } from './calls/callSocket.ts'
import { startClock } from './clock.ts'
import { createRequestGuard } from './http/requestGuard.ts'
import { intentClassifier } from './intents/classifier/classifyIntent.ts'
import { titleClassifier } from './intents/classifier/extractTitle.ts'
import { soundFiles } from './plugins/sounds/soundFiles.ts'
import { noteAddress, openWorld, readAddress } from './runningServer.ts'
import { connectServices } from './services/connectServices.ts'
import { deleteInventedResults } from './services/deleteInventedResults.ts'

const HOST = '127.0.0.1'
/**
 * Without "no-cache", browsers would use the old version for hours after an update. With "no-store", the Back button
 * would fail offline.
 */
const PAGE_CACHING = 'no-cache'
const { DATA_FOLDER: folder = 'data', PORT, TEST_SWITCH, SCENE_WORDS, BEHIND_VITE } = process.env
const MAX_PORT = 65_535
/** An empty `PORT=` counts as not set. */
const port = Number(PORT || 4300)

if (PORT && !(/^\d+$/.test(PORT) && port <= MAX_PORT)) {
  console.log(`端口 ${PORT} 用不了：PORT 应为 0 到 ${MAX_PORT} 的整数。`)
  process.exit(1)
}

// Background work that no request awaits, such as making a video's cover, may fail on a full disk. That must not end
// the server.
process.on('unhandledRejection', (failure) => console.error('background', failure))

const world = await openWorld(folder, TEST_SWITCH === '1').catch((failure: Error) => {
  console.log(`数据文件夹 ${resolve(folder)} 用不了：${failure.message}`)
  process.exit(1)
})
if (!world) {
  console.log(`岚汐记已经在运行：${readAddress(folder)}`)
  process.exit()
}
world.playsScenes ||= SCENE_WORDS === '1'
await connectServices(world)

// The app is built after the data folder is locked. Otherwise a second start would replace the files that the running
// server sends to browsers.
if (process.argv.includes('--build')) {
  console.log('正在构建……')
  const build = ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn']
  if (spawnSync(process.execPath, build, { stdio: 'inherit' }).status !== 0) process.exit(1)
}

const app = new Hono()
app.use(compress())
// Against clickjacking: another site could otherwise show the app in an invisible frame over its own page.
app.use((c, next) => {
  c.header('X-Frame-Options', 'SAMEORIGIN')
  return next()
})
app.route('/api', createRequestGuard())
app.get(
  '/api/ws/ai/duplex',
  upgradeWebSocket((c) => callSocket(world, new URL(c.req.url).origin)),
)
app.route('/api', createApi(world))
// Runs after `createApi`, so that the cards in the chat are updated, too.
if (!world.testSwitch) deleteInventedResults(world)
app.use(
  serveStatic({
    root: 'dist',
    precompressed: true,
    // Workouts are counted aloud with voice clips. They are cached for a day, so that they can also be heard offline.
    onFound: (path, c) => {
      if (/[\\/]voice[\\/]/.test(path)) c.header('Cache-Control', 'max-age=86400')
      // These file names contain a hash of the content, so browsers can keep the files for ever.
      if (/[\\/]assets[\\/]/.test(path)) c.header('Cache-Control', 'max-age=31536000, immutable')
      if (/[\\/]index\.html(\.\w+)?$/.test(path)) c.header('Cache-Control', PAGE_CACHING)
    },
  }),
)
// Files that the PDF renderer loads for some documents. They come from the installed package, so they match the version
// in the built app.
for (const folder of ['cmaps', 'standard_fonts', 'wasm'])
  app.use(`/${folder}/*`, serveStatic({ root: 'node_modules/pdfjs-dist' }))
app.route('/sounds', soundFiles)
// Only page addresses get index.html. An old tab that requests a deleted script must get 404.
app.get('*', async (c) => {
  if (extname(c.req.path)) return c.notFound()
  return c.html(await readFile('dist/index.html', 'utf8'), 200, { 'Cache-Control': PAGE_CACHING })
})

const sockets = new WebSocketServer({ noServer: true, maxPayload: 1 << 20 })
const server = serve(
  {
    fetch: app.fetch,
    hostname: HOST,
    port,
    // A chat message is sent in the URL, so the headers may be long. Idle connections are never closed. Otherwise a
    // request could fail because its connection is closed at the same moment.
    serverOptions: { maxHeaderSize: 1 << 20, keepAliveTimeout: 0 },
    websocket: { server: sockets },
  },
  (listening) => {
    const address = `http://${HOST}:${listening.port}`
    noteAddress(folder, address)
    if (!BEHIND_VITE) console.log(`岚汐记 ${address}`)
    console.log('用手机号登录，验证码会显示在这里。')
  },
) as Server
// A proxy may accept https and pass the requests on by http. The URLs in the responses must still begin with https. The
// server library does this if the socket is marked as `encrypted`.
server.prependListener('request', ({ headers, socket }) => {
  const [scheme] = String(headers['x-forwarded-proto'] ?? '').split(',')
  Object.assign(socket, { encrypted: scheme!.trim() === 'https' })
})
server.once('error', (error: NodeJS.ErrnoException) => {
  console.log(`端口 ${port} 用不了（${error.code === 'EADDRINUSE' ? '被另一个程序占用' : error.message}）。`)
  if (PORT) process.exit(1)
  console.log('改用下面的地址。浏览器把它当作另一个网站，需要重新登录。')
  server.listen(0, HOST)
})

const stopClock = startClock(world)
intentClassifier.trainInBackground()
titleClassifier.trainInBackground()

function stop() {
  stopClock()
  sockets.clients.forEach((socket) => socket.terminate())
  server.close(() => {
    try {
      world?.records.close()
    } finally {
      process.exit()
    }
  })
  // Otherwise an open event stream would keep the server running.
  server.closeAllConnections()
}
process.on('SIGINT', stop).on('SIGTERM', stop)
