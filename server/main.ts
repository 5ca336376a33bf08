/** Starts the local server: the built app at "/", everything it asks for under "/api". */
import { readFile } from 'node:fs/promises'
import type { Server } from 'node:http'
import { extname } from 'node:path'
import { serve, upgradeWebSocket } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { WebSocketServer } from 'ws'
import { createApi } from './app.ts'
import { createGate } from './gate.ts'
import { voiceCall } from './voiceCall.ts'
import { createWorld } from './World.ts'

const HOST = '127.0.0.1'
const world = createWorld(process.env.DATA_FOLDER || 'data', process.env.TEST_SWITCH === '1')
const app = new Hono()
app.use(compress())
app.route('/api', createGate())
app.get(
  '/api/ws/ai/duplex',
  upgradeWebSocket(() => voiceCall(world)),
)
app.route('/api', createApi(world))
app.use(serveStatic({ root: 'dist' }))
app.get('/version.json', async (c) => {
  const { version } = JSON.parse(await readFile('package.json', 'utf8')) as { version: string }
  return c.json({ version })
})
// Only addresses of screens get the page: an old tab asking for a script that is gone must hear 404.
app.get('*', async (c) => (extname(c.req.path) ? c.notFound() : c.html(await readFile('dist/index.html', 'utf8'))))

const sockets = new WebSocketServer({ noServer: true })
const server = serve(
  {
    fetch: app.fetch,
    hostname: HOST,
    port: Number(process.env.PORT ?? 4300),
    // The words of a chat turn travel in its address.
    serverOptions: { maxHeaderSize: 1 << 20 },
    websocket: { server: sockets },
  },
  ({ port }) => {
    console.log(`岚汐记 http://${HOST}:${port}`)
    console.log('用手机号登录，验证码会显示在这里。')
  },
) as Server
server.once('error', () => server.listen(0, HOST))

function stop() {
  sockets.clients.forEach((socket) => socket.terminate())
  server.close(() => process.exit())
  // An open stream would keep the server alive for ever.
  server.closeAllConnections()
}
process.on('SIGINT', stop).on('SIGTERM', stop)
