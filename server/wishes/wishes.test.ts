import type { ChatEvent } from '../assistant/Stage.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { createTestServer } from '../testServer.ts'

/** A Thursday morning. */
const NOW = new Date(2026, 2, 12, 10, 0)
beforeEach(() => vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))
afterEach(() => vi.useRealTimers())

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const records = (table: string) => server.records(table, user.id)
  /** What the app hears of one turn. */
  const say = async (content: string, query = {}) => {
    const address = `/api/ai/chat/stream?${new URLSearchParams({ content, ...query }).toString()}`
    const answer = await server.fetch(address, { headers: { Authorization: `Bearer ${token}` } })
    const lines = (await answer.text()).split('\n').filter((line) => line.startsWith('data: '))
    const events = lines.map((line) => JSON.parse(line.slice(6)) as ChatEvent)
    const text = events.flatMap(({ type, data }) => (type === 'content' ? [data] : [])).join('')
    return { events, text }
  }
  return { server, user, say, records }
}

type Row = [said: string | string[], table: string, stands: object[]]

const TODOS: Row[] = [
  ['明天下午三点提醒我取快递', 'todos', [{ title: '取快递', date: '2026-03-13', time: '15:00' }]],
  ['加个待办：明天三点取快递', 'todos', [{ title: '取快递', date: '2026-03-13', time: '15:00' }]],
  ['下周一上午九点半例会，帮我记一下', 'todos', [{ title: '例会', date: '2026-03-16', time: '09:30' }]],
  ['明天六点叫我起床，怕睡过头', 'todos', [{ title: '起床', date: '2026-03-13', time: '06:00' }]],
  ['帮我把开会加到待办', 'todos', [{ title: '开会', date: '2026-03-12', time: null }]],
  ['月底前提醒我交房租', 'todos', [{ title: '交房租', date: '2026-03-31', time: null }]],
  [['后天下午两点体检', '放进待办'], 'todos', [{ title: '体检', date: '2026-03-14', time: '14:00' }]],
  [['提醒我取快递', '取快递做完了'], 'todos', [{ title: '取快递', completed: true }]],
]

/** Nothing of this is a wish. */
const TRAPS: Row[] = [
  '我昨天三点才睡',
  '明天三点的会取消了',
  '提醒我一下，你是谁来着',
  '谢谢你提醒我开会',
  '老板提醒我交报告了',
  '你怎么没提醒我开会',
  '明天上午记得把体检约上。',
].map((said) => [said, 'todos', []])

test.each([...TODOS, ...TRAPS])('%s', async (said, table, stands) => {
  const { say, records } = await start()
  for (const words of [said].flat()) await say(words)
  expect(records(table)).toMatchObject(stands)
})

test('a wish that is put right changes what it has made', async () => {
  const { server, user, say, records } = await start()
  await say('明天三点提醒我取快递')
  const [message] = records('messages')
  server.world.records.table('messages').update(message as never, { content: '明天四点提醒我取快递' })
  await say('明天四点提醒我取快递', { skipUserMessage: 'true' })
  expect(records('todos')).toMatchObject([{ title: '取快递', time: '16:00' }])
  expect(todosOf(server.world).all(user.id)).toHaveLength(1)
})

test('the day is told from the records', async () => {
  const { server, user, say } = await start()
  for (const [title, date, time] of [
    ['交报告', '2026-03-12', '16:00'],
    ['牙医', '2026-03-10', null],
    ['看展', '2026-03-13', null],
  ] as const)
    todosOf(server.world).insert(user.id, newTodo({ title, date, time }, null))
  expect((await say('今天有什么安排')).text).toMatch(/16:00 「交报告」[^]*「牙医」/)
  expect((await say('明天呢')).text).toContain('看展')
})
