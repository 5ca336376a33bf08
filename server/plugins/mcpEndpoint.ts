/** The MCP endpoint: other programs read and write a user's records here, with an API key from the app. */
import { Hono } from 'hono'
import { html } from 'hono/html'
import { errorBody } from '../http/errors.ts'
import type { World } from '../World.ts'
import { ownerOfApiKey } from './apiKeys.ts'
import { isPluginOn } from './switchedPlugins.ts'

export const ENDPOINT_PATH = '/api/mcp'

export async function answerMcp(world: World, request: Request): Promise<Response> {
  const userId = ownerOfApiKey(world, request.headers.get('Authorization') ?? '')
  if (!userId) return Response.json(errorBody('API Key 无效或已撤销', 'API_KEY_INVALID'), { status: 401 })
  if (!isPluginOn(world, userId, 'mcp-server'))
    return Response.json(errorBody('岚汐记 MCP 已停用', 'PLUGIN_OFF'), { status: 403 })
  // Clients use GET to wait for messages from the server. This server only answers requests, so it refuses.
  if (request.method !== 'POST') return new Response(null, { status: 405, headers: { Allow: 'POST' } })
  // Loaded on demand, because the library is large and rarely needed.
  const { serveTools } = await import('./recordTools.ts')
  return serveTools(world, userId, request)
}

export const mcpRoutes = (world: World) =>
  new Hono()
    .all('/mcp', (c) => answerMcp(world, c.req.raw))
    .get('/mcp-guide', (c) => {
      const url = new URL(ENDPOINT_PATH, c.req.url).href
      const config = { mcpServers: { lanxiji: { url, headers: { Authorization: 'Bearer 你的 API Key' } } } }
      return c.html(
        html`<!doctype html>
          <html lang="zh-CN">
            <meta name="viewport" content="width=device-width" />
            <title>岚汐记 MCP 攻略</title>
            <body style="font: 16px/1.8 system-ui; max-width: 36em; margin: 8vh auto; padding: 0 1em">
              <h1 style="font-size: 1.4em">把岚汐记接到你的 AI 客户端</h1>
              <ol>
                <li>在「岚汐记 MCP」里创建一个 API Key，复制保存</li>
                <li>在客户端里添加 MCP Server，地址是 <code>${url}</code></li>
                <li>认证方式选 Bearer token，填入 API Key</li>
              </ol>
              <p>用配置文件的客户端可以写：</p>
              <pre style="overflow: auto; padding: 1em; background: #8882">${JSON.stringify(config, null, 2)}</pre>
              <p>接入后可以读写日记、随记和待办。撤销 API Key 后立即失效。</p>
            </body>
          </html>`,
      )
    })
