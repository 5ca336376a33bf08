/*
 * Plays a goal discussion through the API with a scripted model: discuss, fail to rediscuss,
 * accept, then ask for recommendations. `orders` records what the model was asked and `answers`
 * what it replies. Each step builds on the records left by the one before.
 */
import { findOrCreateByPhone, signInAnswer } from '../accounts/auth.ts'
import { createApi } from '../app.ts'
import type { WritingTask } from '../model/writingTask.ts'
import { createMemoryWorld } from '../World.ts'

test('experts say what the model wrote, their actions belong to the key results that they name, and half an answer is refused', async () => {
  const orders: WritingTask[] = []
  // Replies are used up in this order, so one model call more or less shifts all later steps.
  const answers = [
    `好的：\n\`\`\`json\n${JSON.stringify({
      views: { 小汐: '先跑起来。', 陈屿: '每周只加一成。', 路人: '我也来说。' },
      summary: '先练到 10 公里。',
      advice: null,
      actions: [
        { title: '慢跑 6 公里', kr: 2 },
        { title: '约体检', kr: null },
      ],
    })}\n\`\`\``,
    '{"views": {',
    ...Array<string>(3).fill('我想想'),
    '{"todos": [{"title": "慢跑半小时", "goal": 1, "minutes": "30"}]}',
  ]
  const write = async (task: WritingTask) => {
    orders.push(task)
    return answers.shift()!
  }
  const world = { ...createMemoryWorld(), testSwitch: false, model: { write, answer: async () => {} } }
  const api = createApi(world)
  const { token, user } = await signInAnswer(world, findOrCreateByPhone(world, '13800000000'))
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await api.request(path, { method, headers, body: body && JSON.stringify(body) })
    return { status: answer.status, data: (await answer.json()) as any }
  }
  const keyResults = [{ text: '买双跑鞋', completed: true }, { text: '跑完 10 公里' }]
  const { id } = (await call('POST', '/goals', { title: '跑半马', keyResults })).data
  await call('POST', `/goals/${id}/todos`, { title: '试跑 3 公里', date: '2027-01-01', completed: true })

  const talk = (await call('POST', `/goals/${id}/team/discussions`)).data
  expect(orders[0]!.material).toMatch(/2\. 跑完 10 公里.*试跑 3 公里（已完成）/s)
  // 路人 is dropped because views are looked up by team member, and 跑 in the title brings in 陈屿.
  expect(talk.resolution.expertViews.map(({ name, view }: any) => [name, view])).toEqual([
    ['小汐', '先跑起来。'],
    ['陈屿', '每周只加一成。'],
  ])
  const { messages } = (await call('GET', '/ai/chat-history')).data
  expect(messages).toMatchObject([{ card: { type: 'team', discussionId: talk.id } }])
  const path = `/goals/${id}/team/discussions/${talk.id}/confirm`
  const again = await call('POST', path, { action: 'rediscuss', rediscussIssue: '膝盖疼' })
  // The failed attempt still received the remark and the earlier resolution as its draft.
  expect([again.status, orders[1]!.requests, orders[1]!.draft]).toEqual([
    502,
    expect.stringContaining('膝盖疼'),
    expect.stringContaining('慢跑 6 公里'),
  ])
  expect((await call('POST', path, { action: 'accept' })).data.written).toEqual({ keyResults: 1, todos: 2 })
  expect((await call('GET', `/goals/${id}`)).data.keyResults.map(({ text }: any) => text)).toEqual([
    '买双跑鞋',
    '跑完 10 公里',
    '约体检',
  ])
  expect(world.records.table('teamDiscussions').all(user.id)).toHaveLength(1)

  const recommend = async () => (await call('POST', '/ai/recommend-todos', { goalId: id })).data.recommendations
  // Without a usable reply, the first open key result is recommended.
  expect((await recommend())[0].title).toBe('跑完 10 公里')
  // Goal number 1 is turned into its id, and "30" minutes into 30 × 60 = 1800 seconds.
  expect(await recommend()).toEqual([{ title: '慢跑半小时', goalId: id, estimatedSeconds: 1800 }])
})
