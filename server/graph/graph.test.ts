import { expect, test } from 'vitest'
import { createTestServer } from '../testServer.ts'
import { findPeople } from './readRecords.ts'

afterEach(() => void vi.useRealTimers())

async function begin() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const call = async (path: string, method = 'GET', body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`http://127.0.0.1/api${path}`, { method, headers, body: JSON.stringify(body) })
    return { status: answer.status, body: (await answer.json()) as any }
  }
  const say = (content: string) =>
    server
      .fetch(`http://127.0.0.1/api/ai/chat/stream?content=${encodeURIComponent(content)}`, {
        headers: { Authorization: `Bearer ${token}` },
      })
      .then((answer) => answer.text())
  return { server, call, say }
}

test.each([
  ['傍晚和阿宁去爬山', ['阿宁']],
  ['跟妈妈打电话，又和小林聊了很久', ['妈妈', '小林']],
  ['今天和自己一起吃饭，红色和蓝色', []],
])('%s', (text, people) => expect(findPeople(text)).toEqual(people))

test('stars are computed from the records, and what the user has changed about them stays', async () => {
  const { call } = await begin()
  const { body: diary } = await call('/diaries', 'POST', {
    content: '雨停了。和阿宁去江边。',
    tags: ['散步'],
    location: '滨江步道',
  })
  await call('/diaries', 'POST', { content: '又走了一次。', tags: ['散步'] })
  const { nodes, edges } = (await call('/graph/visualization')).body
  expect(nodes.map((star: any) => `${star.type} ${star.name} ${star.mentionCount}`).sort()).toEqual([
    'interest 散步 2',
    'person 阿宁 1',
    'place 滨江步道 1',
  ])
  expect(edges).toHaveLength(3)
  const { id } = nodes.find((star: any) => star.name === '阿宁')
  const walk = nodes.find((star: any) => star.name === '散步')
  expect((await call(`/graph/nodes/${id}/evidence`)).body).toMatchObject([
    { sourceId: diary.id, quote: '和阿宁去江边。' },
  ])

  await call(`/graph/nodes/${id}`, 'PUT', { name: '宁宁', content: '老朋友' })
  await call(`/graph/nodes/${walk.id}`, 'DELETE')
  expect((await call(`/graph/nodes/${id}/evidence`)).body).toMatchObject([{ quote: '和阿宁去江边。' }])
  await call('/diaries', 'POST', { content: '和阿宁吃饭。', tags: ['散步'] })
  await call('/diaries', 'POST', { content: '和宁宁吃饭。', tags: ['散步'] })
  const now = (await call('/graph/visualization')).body
  expect(now.nodes.map((star: any) => `${star.name} ${star.mentionCount}`).sort()).toEqual(['宁宁 3', '滨江步道 1'])
  expect(now.edges).toHaveLength(1)
  expect((await call(`/graph/nodes/${walk.id}`)).status).toBe(404)
})

test('a renamed star gets the later records with each of its names, but not those of another star', async () => {
  const { call } = await begin()
  const write = (content: string) => call('/diaries', 'POST', { content })
  const shown = async () => {
    const { nodes } = (await call('/graph/visualization')).body
    return nodes.map((star: any) => `${star.name} ${star.mentionCount}`).sort()
  }
  await write('雨停了。和阿宁去江边。')
  await write('和小美吃饭。')
  const { nodes } = (await call('/graph/visualization')).body
  const { id } = nodes.find((star: any) => star.name === '阿宁')
  const rename = (name: string) => call(`/graph/nodes/${id}`, 'PUT', { name })
  await rename('宁宁')
  await write('和宁宁去爬山。')
  // This may be another person of the same name.
  await rename('小美')
  expect(await shown()).toEqual(['小美 1', '小美 2'])
  // The records now use two names for the star, and the later one belongs to a goal.
  await call('/goals', 'POST', { title: '宁宁' })
  const { body: evidence } = await call(`/graph/nodes/${id}/evidence`)
  expect(evidence.map(({ quote }: any) => quote)).toContain('和阿宁去江边。')
  await call(`/graph/nodes/${id}`, 'DELETE')
  expect(await shown()).toEqual(['小美 1'])
})

test('a full sky has two relations for each star, and a path between stars', async () => {
  const { call, say } = await begin()
  await say('#stars 300')
  const { nodes, edges } = (await call('/graph/visualization')).body
  expect([nodes.length, edges.length, new Set(nodes.map((star: any) => star.name)).size]).toEqual([300, 600, 300])
  const { path, length } = (await call(`/graph/path?from=${nodes[0].id}&to=${nodes[4].id}`)).body
  expect([path[0].nodeId, path.at(-1).nodeId, length]).toEqual([nodes[0].id, nodes[4].id, 5])
})

test('each record gives one milestone, which does not come back after it was deleted', async () => {
  const { call } = await begin()
  const { body: diary } = await call('/diaries', 'POST', {
    content: `在山顶等到了日出。${'风很大，也很安静。'.repeat(9)}`,
  })
  await call('/milestones/generate', 'POST')
  await call('/milestones/generate', 'POST')
  const { items, total } = (await call('/milestones?limit=100')).body
  expect([total, items[0].title, items[0].sourceId]).toEqual([1, '在山顶等到了日出', diary.id])
  await call(`/milestones/${items[0].id}`, 'DELETE')
  await call('/milestones/generate', 'POST')
  expect((await call('/milestones')).body.total).toBe(0)
})

test('what the user tells 小汐 to remember becomes a memory, and is the answer to a later question', async () => {
  const { call, say } = await begin()
  await say('记住：我不吃香菜')
  expect((await call('/ai/memories')).body).toMatchObject([{ content: '我不吃香菜', pinned: true, source: 'chat' }])
  const words = [...(await say('你记得我什么')).matchAll(/"data":"([^"]*)"/g)].map(([, piece]) => piece).join('')
  expect(words).toContain('我不吃香菜')
})

test('each Monday brings one insight about the last two weeks, for users who have written something', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-11T10:00:00') })
  const { server, call } = await begin()
  const DAY = 24 * 3600_000
  const insights = async () => (await call('/diaries?tag=星图洞察')).body.data
  server.tick()
  const old = new Date(Date.now() - 20 * DAY).toISOString().slice(0, 10)
  for (const date of [old, undefined, undefined])
    await call('/diaries', 'POST', { content: '走了很远。', tags: ['散步'], date })
  await call('/diaries', 'POST', { content: '翻了几页。', tags: ['读书'] })
  server.tick()
  expect(await insights()).toEqual([])
  for (let day = 1; day <= 7; day += 1) server.tick(Date.now() + day * DAY)
  const [insight, ...others] = await insights()
  expect(others).toEqual([])
  expect(insight.content).toContain('出现最多的是「散步」，一共 2 次')
  expect(insight.content).not.toContain('读书')
  for (let day = 16; day <= 30; day += 1) server.tick(Date.now() + day * DAY)
  expect(await insights()).toHaveLength(1)
})

test('a milestone follows the changes of its record until the user has changed it', async () => {
  const { call } = await begin()
  const content = `在山顶等到了日出。${'风很大，也很安静。'.repeat(9)}`
  const { body: diary } = await call('/diaries', 'POST', { content })
  await call('/milestones/generate', 'POST')
  const change = (from: string, to: string) =>
    call(`/diaries/${diary.id}`, 'PUT', { content: content.replace(from, to) })
  const read = async () => (await call('/milestones')).body.items[0]
  await change('日出', '月亮')
  const { id, title } = await read()
  expect(title).toBe('在山顶等到了月亮')
  await call(`/milestones/${id}`, 'PATCH', { category: 'achievement' })
  await change('山顶', '海边')
  expect((await read()).title).toBe('在山顶等到了月亮')
})

test('a milestone disappears and returns with its record, unless the user has changed its text', async () => {
  const { call } = await begin()
  const content = `在山顶**等到**了<u>日出</u>。${'风很大，也很安静。'.repeat(9)}`
  const { body: diary } = await call('/diaries', 'POST', { content })
  const { body: other } = await call('/diaries', 'POST', { content: content.replace('日出', '月亮') })
  const ofGoal = { goalId: 'a goal', date: '2026-03-08' }
  const { body: todo } = await call('/todos', 'POST', { title: '交稿', ...ofGoal, completed: true })
  await call('/milestones/generate', 'POST')
  const titles = async () => (await call('/milestones')).body.items.map(({ title }: any) => title).sort()
  const reworded = (await call('/milestones')).body.items.find(({ sourceId }: any) => sourceId === other.id)
  await call(`/milestones/${reworded.id}`, 'PATCH', { title: '那个月夜' })
  expect(await titles()).toEqual(['交稿', '在山顶等到了日出', '那个月夜'])

  for (const { id } of [diary, other]) await call(`/diaries/${id}`, 'DELETE')
  await call(`/todos/${todo.id}`, 'PUT', { completed: false })
  expect((await call('/milestones')).body.items).toMatchObject([{ title: '那个月夜', sourceId: null }])
  await call(`/diaries/${diary.id}/restore`, 'POST')
  await call(`/todos/${todo.id}`, 'PUT', { completed: true })
  expect(await titles()).toEqual(['交稿', '在山顶等到了日出', '那个月夜'])
  await call(`/diaries/${diary.id}`, 'DELETE')
  await call(`/diaries/${diary.id}/permanent`, 'DELETE')
  expect(await titles()).toEqual(['交稿', '那个月夜'])
})
