/** What other programs can do with a user's records: they get some of 小汐's own tools. */
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js'
import { WebStandardStreamableHTTPServerTransport } from '@modelcontextprotocol/sdk/server/webStandardStreamableHttp.js'
import {
  editDiary,
  listDiariesTool,
  listJottings,
  searchDiaries,
  writeDiary,
  writeJotting,
} from '../tools/diaryTools.ts'
import { completeTodo, createTodo, listTodos } from '../tools/todoTools.ts'
import { executeTool, type Tool } from '../tools/Tool.ts'
import { addWorkspaceRecord } from '../tools/workspaceTools.ts'
import type { World } from '../World.ts'

/** Each tool with the fields that other programs may use. */
const OFFERED: readonly (readonly [used: Tool, fields: readonly string[]])[] = [
  [listDiariesTool, ['from', 'to']],
  [searchDiaries, ['text']],
  [writeDiary, ['content', 'date']],
  [editDiary, ['id', 'content']],
  [listJottings, ['date']],
  [writeJotting, ['content']],
  [listTodos, ['date']],
  [createTodo, ['title', 'date']],
  [completeTodo, ['id', 'completed']],
  [addWorkspaceRecord, ['name', 'values', 'date', 'time']],
]
const MAX_TOOLS = 100

/** Answers one request. There are no sessions, so nothing is kept between requests. */
export async function serveTools(world: World, userId: string, request: Request): Promise<Response> {
  const server = new McpServer({ name: 'lanxiji', title: '岚汐记', version: '1.0.0' })
  const asked = { world, userId, sessionId: null, origin: new URL(request.url).origin }
  for (const [tool, fields] of OFFERED) {
    const inputSchema = Object.fromEntries(fields.map((field) => [field, tool.input.shape[field]!]))
    server.registerTool(tool.name, { description: tool.description, inputSchema }, async (input) => {
      const { data } = await executeTool(tool, asked, input)
      return { content: [{ type: 'text', text: JSON.stringify(data) }] }
    })
  }
  offerMore(server, Number(new URL(request.url).searchParams.get('tools')))
  const transport = new WebStandardStreamableHTTPServerTransport({ enableJsonResponse: true })
  await server.connect(transport)
  return transport.handleRequest(request)
}

/** For testing: with "?tools=25" in the URL, this server offers 25 tools, which is too many for the app. */
function offerMore(server: McpServer, wanted: number): void {
  for (let number = OFFERED.length + 1; number <= Math.min(wanted, MAX_TOOLS); number++)
    server.registerTool(`example_${number}`, { description: '示例，什么也不做' }, () => ({ content: [] }))
}
