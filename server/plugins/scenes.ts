/** The word "#mcp", which lets the assistant use a tool of the user's MCP servers. */
import type { Scene } from '../scenes/Scene.ts'
import { callServerTool, usableServers } from './mcpServers.ts'

export const pluginScenes: Readonly<Record<string, Scene>> = {
  '#mcp': {
    about: '调用自定义 MCP 的工具，如 #mcp list_todos {"date":"2026-01-01"}；不写就列出能用的',
    async play(writer, rest) {
      const servers = usableServers(writer.world, writer.turn.userId)
      const [, name = '', json = ''] = /^(\S*)\s*(.*)$/s.exec(rest) ?? []
      if (!name) {
        const names = servers.flatMap(({ tools }) => tools.map((tool) => `- \`${tool.name}\` ${tool.description}`))
        return writer.say(names.join('\n') || '现在没有能用的 MCP 工具。', { letters: 12 })
      }
      const server = servers.find(({ tools }) => tools.some((tool) => tool.name === name))
      if (!server) return writer.say(`我现在用不了「${name}」：没有已启用并且连接正常的 MCP Server 提供它。`)
      await writer.think([`正在用「${server.name}」的 ${name}`], [name])
      try {
        const answer = await callServerTool(writer.world, server, name, readArguments(json))
        await writer.say(`「${server.name}」的回答：\n\n${fenced(answer)}`, { letters: 40 })
      } catch (failure) {
        await writer.say(`「${server.name}」没有答上来：${(failure as Error).message}`)
      }
    },
  },
}

/** Puts the text of another server into a code block that the text itself can't close. */
function fenced(text: string): string {
  const longest = Math.max(2, ...(text.match(/`+/g) ?? []).map(({ length }) => length))
  const fence = '`'.repeat(longest + 1)
  return `${fence}json\n${text}\n${fence}`
}

function readArguments(json: string): Record<string, unknown> {
  try {
    return JSON.parse(json || '{}') as Record<string, unknown>
  } catch {
    return {}
  }
}
