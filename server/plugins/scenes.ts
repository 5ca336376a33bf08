/** What the assistant does with a user's tools and skills. */
import { randomUUID } from 'node:crypto'
import type { Scene } from '../assistant/Scene.ts'
import type { Stage } from '../assistant/Stage.ts'
import { messagesOf } from '../messages.ts'
import { usableServers, askTool } from './mcpServers.ts'
import { userSkillsOf } from './userSkills.ts'

const ASK_FLOW = '好，我们一起整理。这个流程是做什么的？按顺序说说你平时怎么做。'
const ASK_WHEN = '明白了。什么时候该用它？说一两个场景或关键词就行。'

export const pluginScenes: Readonly<Record<string, Scene>> = {
  '#mcp': {
    about: '调用自定义 MCP 的工具，如 #mcp list_todos {"date":"2026-01-01"}；不写就列出能用的',
    async play(stage, rest) {
      const servers = usableServers(stage.world, stage.turn.userId)
      const [, name = '', json = ''] = /^(\S*)\s*(.*)$/s.exec(rest) ?? []
      if (!name) {
        const names = servers.flatMap(({ tools }) => tools.map((tool) => `- \`${tool.name}\` ${tool.description}`))
        return stage.say(names.join('\n') || '现在没有能用的 MCP 工具。', { letters: 12 })
      }
      const server = servers.find(({ tools }) => tools.some((tool) => tool.name === name))
      if (!server) return stage.say(`我现在用不了「${name}」：没有已启用并且连接正常的 MCP Server 提供它。`)
      await stage.think([`正在用「${server.name}」的 ${name}`], [name])
      try {
        const answer = await askTool(stage.world, server, name, readArguments(json))
        await stage.say(`「${server.name}」的回答：\n\n${fenced(answer)}`, { letters: 40 })
      } catch (failure) {
        await stage.say(`「${server.name}」没有答上来：${(failure as Error).message}`)
      }
    },
  },
  '#skill': {
    about: '问两个问题，整理成我的技能；也听得懂「帮我创建一个技能」',
    heard: /^帮我创建一个技能/,
    after: [ASK_FLOW, ASK_WHEN],
    async play(stage, answer) {
      const question = lastWords(stage, 'assistant')
      const isAnswer = lastWords(stage, 'user') === answer && (question === ASK_FLOW || question === ASK_WHEN)
      if (!isAnswer) return stage.say(ASK_FLOW)
      if (/^(算了|取消|不用了)/.test(answer)) return stage.say('好，先不建。想整理的时候再叫我。')
      if (question === ASK_FLOW) return stage.say(ASK_WHEN)
      const name = saveSkill(stage, lastWords(stage, 'user', 1), answer)
      const result = { success: true, data: { name } }
      stage.event('tool_result', { name: 'create_user_skill', success: true, result })
      await stage.say(`存好了：「${name}」。在「我的技能」里可以查看和修改，下次云任务会自动加载。`)
    },
  },
}

/** A stranger's words stay inside their block, whatever marks they hold. */
function fenced(text: string): string {
  const longest = Math.max(2, ...(text.match(/`+/g) ?? []).map(({ length }) => length))
  const fence = '`'.repeat(longest + 1)
  return `${fence}json\n${text}\n${fence}`
}

/** The latest words of one side in this chat, or earlier ones. */
function lastWords({ world, turn }: Stage, role: string, back = 0): string {
  const said = messagesOf(world)
    .all(turn.userId)
    .filter((each) => each.source === 'chat' && each.sessionId === turn.sessionId && each.role === role)
  return said.at(-1 - back)?.content.trim() ?? ''
}

function saveSkill({ world, turn }: Stage, flow: string, whenToUse: string): string {
  const steps = flow.split(/[。；;\n]+/).flatMap((step) => step.trim() || [])
  const name = (steps[0] ?? flow).split(/[，,：:]/)[0]!.slice(0, 16)
  userSkillsOf(world).insert(turn.userId, {
    slug: randomUUID(),
    name,
    description: flow.slice(0, 500),
    whenToUse: whenToUse.slice(0, 300),
    body: ['# 执行步骤', '', ...steps.map((step, at) => `${at + 1}. ${step}`)].join('\n').slice(0, 20_000),
    enabled: true,
  })
  return name
}

function readArguments(json: string): Record<string, unknown> {
  try {
    return JSON.parse(json || '{}') as Record<string, unknown>
  } catch {
    return {}
  }
}
