/**
 * MCP servers that a user has added, so that the assistant can use their tools. `checkNewServers` checks new and
 * changed ones in the background.
 */
import { Hono } from 'hono'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import { perWorld } from '../storage/perWorld.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { callTool, listTools, readMcpAddress, type McpTarget, type McpTool } from './mcpClient.ts'
import { decryptSecret, encryptSecret } from './secrets.ts'
import { isPluginOn } from './switchedPlugins.ts'

/**
 * A missing `lastProbeOk` marks a server as unchecked, and `checkNewServers` looks for just that.
 * Once a check is saved it is true or false, and `tools` holds the list from the last check that
 * succeeded.
 */
interface McpServerFields {
  clientId?: string
  name: string
  url: string
  authType: 'bearer' | 'none'
  /** Encrypted. */
  token?: string
  enabled: boolean
  tools: McpTool[]
  /** Missing until the server was checked. */
  lastProbeOk?: boolean
  lastProbeError?: string
}
type McpServer = McpServerFields & Stored

const MAX_ENABLED = 3
/**
 * Applies to servers that are switched on. One with more tools can still be stored, but stays off.
 */
const MAX_TOOLS = 20
const MAX_NAME_LENGTH = 30
const NO_TOKEN = 'Bearer token 认证需要填写 Token'

const mcpServersOf = (world: World) => world.records.table<McpServerFields>('mcpServers')

/**
 * Picks the fields that leave the server. The token is reduced to `hasToken`, so not even its
 * encrypted form is sent.
 */
const describe = ({ id, name, url, authType, token, enabled, tools, lastProbeOk, lastProbeError }: McpServer) => ({
  id,
  name,
  url,
  authType,
  hasToken: !!token,
  enabled,
  tools,
  toolCount: tools.length,
  lastProbeOk,
  lastProbeError,
})

/**
 * Decrypts the token just before a call. Without a token, the client sends no Authorization
 * header.
 */
const targetOf = (world: World, { url, token }: McpServer): McpTarget => ({
  url,
  token: token && decryptSecret<string>(world, token),
})

/**
 * `except` leaves out the server being switched on. With three on, sending `enabled: true` again
 * for one of them counts 2 and passes.
 */
const countEnabled = (world: World, userId: string, except?: string) =>
  mcpServersOf(world)
    .all(userId)
    .filter(({ id, enabled }) => enabled && id !== except).length

export function mcpServerRoutes(world: World) {
  const table = mcpServersOf(world)
  const find = (userId: string, id: string) => findOwn(table, userId, id, 'MCP Server')
  // Turns a failure into a result, so a server that can't be reached gives a normal reply with
  // `ok: false` and the reason. This includes addresses that `readMcpAddress` rejects.
  const tryOut = async (target: McpTarget) => {
    try {
      const tools = await listTools(world, target)
      return { ok: true, toolCount: tools.length, tools }
    } catch (failure) {
      return { ok: false, error: (failure as ApiError).message }
    }
  }
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(table.all(c.var.userId).map(describe)))
    .post('/probe', async (c) => {
      // Tries out values from the form without storing anything.
      const { url, authType, token } = await readBody(c)
      return c.json(await tryOut({ url: asText(url), ...(authType !== 'none' && { token: asText(token) }) }))
    })
    .post('/', async (c) => {
      const { clientId, ...body } = await readBody<McpServerFields>(c)
      const fields = readFields(world, body)
      // A fourth server is not refused but stored switched off. No `await` stands between this
      // count and the insertion, so two simultaneous requests can't both take the last place.
      const enabled = countEnabled(world, c.var.userId) < MAX_ENABLED
      const { record } = insertOnce(table, c.var.userId, { clientId, ...fields, enabled, tools: [] })
      return c.json(describe(record), 201)
    })
    .patch('/:id', async (c) => {
      const server = find(c.var.userId, c.req.param('id'))
      const { enabled, ...body } = await readBody<McpServerFields>(c)
      // Only switching on is checked, so switching off works even when a limit is exceeded.
      if (enabled) allowOn(world, server)
      const isEdited = body.name !== undefined || body.url !== undefined || body.authType !== undefined
      // `token` is taken from the body alone. Otherwise the stored, already encrypted token from
      // `server` would pass for a newly typed one and be encrypted a second time.
      const changes = isEdited ? readFields(world, { ...server, ...body, token: body.token }, server) : {}
      return c.json(describe(table.update(server, { ...changes, ...(enabled !== undefined && { enabled }) })))
    })
    .delete('/:id', (c) => {
      table.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
    .on('POST', ['/:id/probe', '/:id/tools/refresh'], async (c) => {
      const server = find(c.var.userId, c.req.param('id'))
      const result = await tryOut(targetOf(world, server))
      // The caller gets the result even if `saveResult` drops it because the server has changed
      // meanwhile.
      saveResult(world, server, result)
      return c.json(result)
    })
}

/**
 * Validates the fields for both creating and editing, where `known` is the stored server. Throws a
 * bad request at the first invalid field, before anything is written.
 */
function readFields(world: World, body: Partial<McpServerFields>, known?: McpServer) {
  const name = asText(body.name).trim()
  if (!name) throw badRequest('请填写 MCP 名称')
  if (name.length > MAX_NAME_LENGTH) throw badRequest(`MCP 名称最多 ${MAX_NAME_LENGTH} 个字符`)
  const url = asText(body.url).trim()
  if (!url) throw badRequest('请填写 MCP 地址')
  const { origin } = readMcpAddress(url)
  // Anything but 'none' counts as bearer, so a missing or unknown value demands a token.
  const authType = body.authType === 'none' ? ('none' as const) : ('bearer' as const)
  const typed = asText(body.token).trim()
  // The stored token is only sent to the host for which it was entered.
  const kept = known && new URL(known.url).origin === origin ? known.token : undefined
  // A typed token wins over the kept one. If the path changes from /mcp to /v2, an empty token
  // field keeps the old token. If the scheme, host or port changes, the token must be entered
  // again.
  const token = authType === 'none' ? undefined : typed ? encryptSecret(world, typed) : kept
  if (authType === 'bearer' && !token) throw badRequest(NO_TOKEN)
  // A new name alone keeps the tools and the last result. A changed address or token resets them,
  // which makes `checkNewServers` check the server again.
  const isSame = known && known.url === url && known.token === token
  const untried = { tools: [], lastProbeOk: undefined, lastProbeError: undefined }
  return { name, url, authType, token, ...(!isSame && untried) }
}

/**
 * Judges by the tools known so far. For an unchecked server the list is empty, so `saveResult`
 * applies the tool limit again later.
 */
function allowOn(world: World, { userId, id, tools }: McpServer): void {
  if (tools.length > MAX_TOOLS)
    throw badRequest(`这个 MCP Server 有 ${tools.length} 个工具，最多 ${MAX_TOOLS} 个，无法启用`)
  if (countEnabled(world, userId, id) >= MAX_ENABLED)
    throw badRequest(`最多可同时启用 ${MAX_ENABLED} 个 MCP Server，请先停用一个`)
}

function saveResult(world: World, asked: McpServer, result: { ok: boolean; tools?: McpTool[]; error?: string }): void {
  // Read again, because a check can take seconds. The update then builds on the current record and
  // keeps a name or switch changed in the meantime.
  const server = mcpServersOf(world).find(asked.userId, asked.id)
  // If the server was deleted or changed during the check, the result is ignored.
  if (!server || server.url !== asked.url || server.token !== asked.token) return
  // A failed check brings no tools, so the last known list stays.
  const tools = result.tools ?? server.tools
  // A check can switch a server off but never on: with 21 tools it goes off, and a later check
  // that finds 20 leaves it off.
  mcpServersOf(world).update(server, {
    tools,
    enabled: server.enabled && tools.length <= MAX_TOOLS,
    lastProbeOk: result.ok,
    lastProbeError: result.error,
  })
}

/** The servers that are being checked at this moment. */
const trying = perWorld(() => new Set<string>())

/**
 * Starts the checks without waiting for them. Both outcomes set `lastProbeOk`, so a failed server
 * isn't tried again here until its address or token changes. If `saveResult` ignores an outdated
 * result, the server stays unchecked and the next call takes it up.
 */
export function checkNewServers(world: World): void {
  const busy = trying(world)
  for (const server of mcpServersOf(world).ofAllUsers()) {
    if (server.lastProbeOk !== undefined || busy.has(server.id)) continue
    // Marked before the check starts, so that a call during a slow check doesn't start a second
    // one. The mark is removed after success and failure alike.
    busy.add(server.id)
    void listTools(world, targetOf(world, server))
      .then(
        (tools) => saveResult(world, server, { ok: true, tools }),
        ({ message }: Error) => saveResult(world, server, { ok: false, error: message }),
      )
      .finally(() => busy.delete(server.id))
  }
}

/** The servers whose tools the assistant may use: those that are switched on and could be reached. */
export const usableServers = (world: World, userId: string): McpServer[] =>
  isPluginOn(world, userId, 'mcp')
    ? mcpServersOf(world)
        .all(userId)
        .filter(({ enabled, lastProbeOk }) => enabled && lastProbeOk)
    : []

/**
 * Doesn't look at `enabled` or `lastProbeOk` itself, so the server should come from
 * `usableServers`.
 */
export const callServerTool = (world: World, server: McpServer, name: string, args: Record<string, unknown>) =>
  callTool(world, targetOf(world, server), name, args)
