/**
 * Talks to 小汐 on the command line: `npm run say -- 明天三点叫我 +改到四点`. A sentence with a plus continues the conversation,
 * and any other starts a new one.
 */
import type { ChatEvent } from '../server/assistant/ReplyWriter.ts'
import { createTestServer } from '../server/testServer.ts'

interface Question {
  question: string
  options: string[]
}

async function meet(): Promise<(said: string) => Promise<string>> {
  const server = createTestServer()
  const { token } = await server.signIn()
  return async (content) => {
    const address = `/api/ai/chat/stream?${new URLSearchParams({ content }).toString()}`
    const answer = await server.fetch(address, { headers: { Authorization: `Bearer ${token}` } })
    const lines = (await answer.text()).split('\n').filter((line) => line.startsWith('data: '))
    const events = lines.map((line) => JSON.parse(line.slice(6)) as ChatEvent)
    const text = events.flatMap(({ type, data }) => (type === 'content' ? [data] : [])).join('')
    const tools = events.flatMap(({ type, data }) => (type === 'tool_result' ? [(data as { name: string }).name] : []))
    const asked = /"question":"[^"]*","options":\[[^\]]*\]/.exec(JSON.stringify(events))?.[0]
    const { question = '', options = [] } = asked ? (JSON.parse(`{${asked}}`) as Question) : {}
    return [text.replace(/\[\[ui:[^\]]+\]\]/g, '').trim(), question, options.join(' / '), tools.join(', ')]
      .filter(Boolean)
      .map((line) => `  ${line}`)
      .join('\n')
  }
}

let say: ((said: string) => Promise<string>) | undefined
for (const sentence of process.argv.slice(2)) {
  if (!say || !sentence.startsWith('+')) say = await meet()
  const said = sentence.replace(/^\+/, '')
  console.log(`> ${said}\n${await say(said)}`)
}
process.exit(0)
