/** Calls the MCP servers that users have added. Only public hosts are allowed, and this server's own endpoint. */
import { request as requestHttp, type IncomingMessage } from 'node:http'
import { request as requestHttps } from 'node:https'
import { isIP } from 'node:net'
import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import type { Client } from '@modelcontextprotocol/sdk/client/index.js'
import type { jsonSchemaValidator } from '@modelcontextprotocol/sdk/validation'
import { ApiError, badRequest } from '../http/errors.ts'
import { isPublicAddress, lookupPublic } from '../services/publicHosts.ts'
import type { World } from '../World.ts'
import { answerMcp, ENDPOINT_PATH } from './mcpEndpoint.ts'

const TIMEOUT_MS = 10_000
const MAX_BYTES = 4 * 1024 * 1024
const MAX_TOOLS = 200

export interface McpTool {
  name: string
  description: string
}

export interface McpTarget {
  url: string
  token?: string
}

const isOwnEndpoint = ({ hostname, pathname }: URL) =>
  /^(127\.0\.0\.1|localhost|\[::1\])$/.test(hostname) && pathname === ENDPOINT_PATH

/** Checks an address that a user has typed, and throws the reason when it is not allowed. */
export function readMcpAddress(text: string): URL {
  const url = URL.canParse(text) ? new URL(text) : undefined
  if (!url || !/^https?:$/.test(url.protocol)) throw badRequest('MCP 地址需以 http:// 或 https:// 开头')
  if (url.username || url.password) throw badRequest('MCP 地址里不能带用户名和密码')
  const host = url.hostname.replace(/^\[|\]$/g, '')
  const isPublic = isIP(host) ? isPublicAddress(host) : host.includes('.')
  if (!isPublic && !isOwnEndpoint(url)) throw badRequest('只能连接公网上的 MCP Server，不能访问内网地址')
  return url
}

export function listTools(world: World, target: McpTarget): Promise<McpTool[]> {
  return withServer(world, target, async (client, signal) => {
    const tools: McpTool[] = []
    let cursor: string | undefined
    do {
      const page = await client.listTools({ cursor }, { signal })
      tools.push(...page.tools.map(({ name, description = '' }) => ({ name, description })))
      cursor = page.nextCursor
    } while (cursor && tools.length < MAX_TOOLS)
    return tools
  })
}

/** Returns the text of the tool's result. */
export function callTool(world: World, target: McpTarget, name: string, args: Record<string, unknown>) {
  return withServer(world, target, async (client, signal) => {
    const { content } = await client.callTool({ name, arguments: args }, undefined, { signal })
    const parts = Array.isArray(content) ? (content as { text?: string }[]) : []
    return parts.flatMap(({ text }) => text ?? []).join('\n')
  })
}

/**
 * Results are not validated, because only their text is used. Validation would compile a schema that a stranger wrote,
 * and a few kilobytes of it can fill the whole memory.
 */
const trustAnswers: jsonSchemaValidator = {
  getValidator: () => (data) => ({ valid: true, data: data as never, errorMessage: undefined }),
}

async function withServer<T>(
  world: World,
  { url, token }: McpTarget,
  ask: (client: Client, signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const address = readMcpAddress(url)
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  // Loaded on demand, because the library is large and rarely needed.
  const [{ Client }, { StreamableHTTPClientTransport }] = await Promise.all([
    import('@modelcontextprotocol/sdk/client/index.js'),
    import('@modelcontextprotocol/sdk/client/streamableHttp.js'),
  ])
  const client = new Client({ name: 'lanxiji', version: '1.0.0' }, { jsonSchemaValidator: trustAnswers })
  // Redirects are not followed, because another host would get the token.
  const transport = new StreamableHTTPClientTransport(address, {
    fetch: isOwnEndpoint(address)
      ? (input, init) => answerMcp(world, new Request(input, { ...init, signal: null }))
      : fetchPublic,
    requestInit: { headers: token ? { Authorization: `Bearer ${token}` } : {} },
  })
  try {
    await client.connect(transport, { signal })
    return await ask(client, signal)
  } catch (failure) {
    throw explain(failure, signal)
  } finally {
    await client.close()
  }
}

function explain(failure: unknown, signal: AbortSignal): ApiError {
  if (failure instanceof ApiError) return failure
  const status = (failure as { code?: unknown }).code
  const isRefused = status === 401 || status === 403
  const words = signal.aborted
    ? '连接超时，请稍后重试'
    : isRefused
      ? 'Token 无效或已失效'
      : '连接失败，请检查地址与 Token'
  return new ApiError(502, words, 'MCP_UNREACHABLE')
}

/** A `fetch` for URLs that users have typed. It only reaches public hosts. */
export function fetchPublic(input: string | URL, init: RequestInit = {}, lookup = lookupPublic): Promise<Response> {
  return new Promise((resolve, reject) => {
    const url = new URL(input)
    const request = url.protocol === 'https:' ? requestHttps : requestHttp
    const headers = Object.fromEntries(new Headers(init.headers))
    const sent = request(url, { method: init.method, headers, lookup, signal: init.signal ?? undefined }, (answer) => {
      const status = answer.statusCode ?? 502
      const given = Object.entries(answer.headers).filter(
        (entry): entry is [string, string] => !Array.isArray(entry[1]),
      )
      const body = status === 204 || status === 304 ? null : Readable.toWeb(Readable.from(atMost(answer)))
      resolve(new Response(body as ReadableStream<Uint8Array> as BodyInit | null, { status, headers: given }))
    })
    sent.on('error', reject)
    sent.end(init.body as string | undefined)
  })
}

async function* atMost(answer: IncomingMessage) {
  let size = 0
  for await (const chunk of answer as AsyncIterable<Buffer>) {
    size += chunk.length
    if (size > MAX_BYTES) throw new Error('The answer is too long')
    yield chunk
  }
}
