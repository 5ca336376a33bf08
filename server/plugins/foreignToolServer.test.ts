import { text } from 'node:stream/consumers'
import { createTestServer } from '../testServer.ts'
import { startTestService } from '../testService.ts'
import { listTools } from './mcpClient.ts'

// Allows this computer as a public host, because the foreign server of this test runs on it.
vi.mock('../services/publicHosts.ts', () => ({ isPublicAddress: () => true, lookupPublic: undefined }))

test('schemas that a foreign MCP server sends are not compiled', async () => {
  // The server must never compile schemas from a foreign MCP server, because a small one can fill the whole memory.
  // This schema is invalid: if the server compiled it, `listTools` would throw, and the test would fail.
  const outputSchema = { type: 'object', properties: { words: { $ref: '#/nowhere' } } }
  const tools = [{ name: 'look', description: '看一看', inputSchema: { type: 'object' }, outputSchema }]
  const { origin: url } = await startTestService(async (request, response) => {
    const { id, method, params } = JSON.parse((await text(request)) || '{}')
    if (id === undefined) return response.writeHead(request.method === 'POST' ? 202 : 405).end()
    const serverInfo = { name: 'stranger', version: '1' }
    const hello = { protocolVersion: params?.protocolVersion, capabilities: { tools: {} }, serverInfo }
    response.writeHead(200, { 'Content-Type': 'application/json' })
    response.end(JSON.stringify({ jsonrpc: '2.0', id, result: method === 'initialize' ? hello : { tools } }))
  })
  expect(await listTools(createTestServer().world, { url })).toEqual([{ name: 'look', description: '看一看' }])
})
