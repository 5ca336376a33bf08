import type { Model } from '../model/connectModel.ts'
import type { WritingTask } from '../model/writingTask.ts'
import { createTestServer } from '../testServer.ts'
import { executeTool } from '../tools/Tool.ts'
import { addWorkspaceRecord } from '../tools/workspaceTools.ts'
import { COMPONENT_CATALOG } from './componentCatalog.ts'
import { dataset, date, ownList, text } from './fields.ts'
import { redesign } from './redesign.ts'

beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

async function start(model?: Model) {
  const server = createTestServer(model)
  const { token, user } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}` }
  const ask = async (method: string, path: string, body?: object) => {
    const response = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return { status: response.status, data: await response.json() }
  }
  const call = async (method: string, path: string, body?: object) => ask(method, `/custom-workspace${path}`, body)
  /** Sends a message to 小汐, and waits for the whole reply. */
  const say = async (content: string) =>
    (await server.fetch(`/api/ai/chat/stream?${new URLSearchParams({ content }).toString()}`, { headers })).text()
  const useTemplate = async (templateId: string) => {
    const { id } = (await call('POST', '/versions', { templateId })).data
    await call('POST', '/apply', { versionId: id, expectedVersionId: (await call('GET', '')).data.active?.id ?? null })
    return id as string
  }
  /** Lets time pass for the server, and gives its worker time to write the results. */
  const wait = async (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    server.tick()
    await new Promise((resolve) => setTimeout(resolve, 5))
  }
  const generations = async () => (await call('GET', '')).data.generations
  const useRunning = async () => {
    const { spec } = redesign(undefined, { prompt: '加一页「跑步」，记录公里数和感受' })
    const { id } = (await call('POST', '/versions/compose', { spec, summary: '' })).data
    await call('POST', '/apply', { versionId: id, expectedVersionId: (await call('GET', '')).data.active?.id ?? null })
  }
  return { server, user, ask, call, say, useTemplate, useRunning, wait, generations }
}

test('every template passes the check for composed workspaces', async () => {
  const { call } = await start()
  for (const { spec } of (await call('GET', '/templates')).data)
    expect(await call('POST', '/versions/compose', { spec, summary: '' })).toMatchObject({ status: 201 })
})

test.each([
  ['product', '在我的工作台里加一个「周复盘」页，能按日期记录本周成果、遇到的卡点和下一步。', '周复盘', 'list'],
  ['product', '加一页「周复盘」', '周复盘', 'list'],
  ['product', '把当前页的记录列表改成看板，分为待处理、进行中、已完成三栏，沿用已有记录和字段。', '需求', 'board'],
  ['product', '改成看板', '需求', 'board'],
  ['baby', '把工作台的首页改成概览，让我能看到本周记录数量，并从首页直接新增常用记录。', '今日', 'stats form'],
  [undefined, '帮我搭一个读书工作台。用看板整理想读、在读和读完的书，再加一页随手记摘录。', '书单', 'board'],
  [undefined, '帮我搭一个学习工作台，包含今日计划、学习进度和错题回顾。', '今日计划', 'stats list'],
])('template %s: %s', async (template, prompt, label, types) => {
  const { call, useTemplate, wait, generations } = await start()
  const baseVersionId = template && (await useTemplate(template))
  const request = { requestId: 'r', prompt, baseVersionId, pageId: 'requirements' }
  const { id } = (await call('POST', '/generations', request)).data
  expect((await call('POST', '/generations', request)).data.id).toBe(id)
  await wait(0)
  await wait(60)
  const [generation] = await generations()
  expect(generation).toMatchObject({ status: 'ready' })
  const { spec } = (await call('GET', `/versions/${generation.versionId}`)).data
  const page = spec.pages.find((each: { label: string }) => each.label === label)
  expect([...new Set(page.blocks.map((block: { type: string }) => block.type))].join(' ')).toBe(types)
  expect((await call('POST', '/versions/compose', { spec, summary: '' })).status).toBe(201)
})

test('a request is a cloud task: it goes through its states, asks, takes additions, and the next one builds on its result', async () => {
  const { server, user, ask, call, useTemplate, wait, generations } = await start()
  server.world.pace = 1
  const baseVersionId = await useTemplate('product')
  const request = { requestId: 'r', prompt: '加一页「周复盘」 #ask #boot-error', baseVersionId }
  const { id, conversationId, status } = (await call('POST', '/generations', request)).data
  const seen = [status]
  for (const seconds of [0, 2, 9, 5]) {
    await wait(seconds)
    seen.push((await generations())[0].executionStatus)
  }
  expect(seen).toEqual(['pending', 'booting', 'boot-error', 'running', 'running'])

  const path = `/remote-jobs/${id}`
  const { pendingQuestion } = (await ask('GET', `${path}/thread`)).data
  await ask('POST', `${path}/question-reply`, { requestId: pendingQuestion.requestId, answers: [] })
  await ask('POST', `${path}/messages`, { content: '再加一页「读书」，记录书名' })
  await wait(3)
  await wait(20)
  const [made] = await generations()
  expect(made).toMatchObject({ id, status: 'ready', baseVersionId })
  const labelsOf = async (versionId: string) =>
    (await call('GET', `/versions/${versionId}`)).data.spec.pages.map(({ label }: { label: string }) => label)
  expect((await labelsOf(made.versionId)).slice(-2)).toEqual(['周复盘', '读书'])
  // The workspace and the task show the same conversation, and the list of tasks doesn't repeat it.
  const messages = async (session: string) => (await ask('GET', `/messages?source=chat&sessionId=${session}`)).data
  expect(await messages(`task:${id}`)).toEqual(await messages(`project:${conversationId}`))
  expect(await messages(`task:${id}`)).toHaveLength(3)
  expect((await ask('GET', '/remote-jobs')).data.jobs).toEqual([])
  // The tab of the main chat gets no badge for the messages of this conversation.
  expect((await ask('GET', '/tracking/tab-badges')).data.tabs.assistant).toEqual({ latestAt: null })

  // Permissions that are set on the task's page apply from the next round on.
  await ask('PATCH', `${path}/permissions`, { egressMode: 'none' })
  await ask('POST', `/project-conversations/${conversationId}/turns`, { prompt: '加一页「灵感」' })
  await wait(0)
  await wait(20)
  const [next] = await generations()
  expect(next).toMatchObject({ status: 'ready', baseVersionId: made.versionId })
  const jobs = server.records<{ course: { permissions: object } }>('remoteJobs', user.id)
  expect(jobs.map(({ course }) => course.permissions)).toMatchObject([{ egressMode: 'open' }, { egressMode: 'none' }])
  await call('POST', '/apply', { versionId: next.versionId, expectedVersionId: baseVersionId })
  expect((await generations()).map((each: { status: string }) => each.status)).toEqual(['applied', 'superseded'])
  const charges = server.records<{ scene: string }>('creditEntries', user.id)
  expect(charges.filter(({ scene }) => scene === 'sandbox_job')).toHaveLength(2)
})

test('a page that the user adds while the assistant changes the workspace is in the new version too', async () => {
  const { server, call, useTemplate, useRunning, wait, generations } = await start()
  server.world.pace = 1
  const baseVersionId = await useTemplate('product')
  await call('POST', '/generations', { requestId: 'r', prompt: '加一页「周复盘」', baseVersionId })
  await wait(0)
  await useRunning()
  await wait(30)
  await wait(30)
  const [{ versionId }] = await generations()
  const { spec } = (await call('GET', `/versions/${versionId}`)).data
  expect(spec.pages.map(({ label }: { label: string }) => label)).toEqual(['跑步', '周复盘'])
})

test('a model starts again if the user changes the workspace while it writes', async () => {
  const write = vi.fn(async () => {
    const isFirstAttempt = write.mock.calls.length % 2 === 1
    if (isFirstAttempt) await useRunning()
    return '{"summary": "改了名字", "title": "我的一天"}'
  })
  const { ask, call, useTemplate, useRunning, wait, generations } = await start({
    write,
    answer: () => Promise.resolve(),
  })
  const made = () =>
    vi.waitFor(async () => {
      await wait(1)
      const [{ status, versionId }] = await generations()
      expect(status).toBe('ready')
      return (await call('GET', `/versions/${versionId}`)).data
    })
  const expected = { title: '我的一天', pages: [{ label: '跑步' }] }
  const baseVersionId = await useTemplate('product')
  const prompt = '改名叫我的一天'
  const { conversationId } = (await call('POST', '/generations', { requestId: 'r', prompt, baseVersionId })).data
  const { id: versionId, spec } = await made()
  expect(spec).toMatchObject(expected)

  // The same in the project, where a request doesn't name a version.
  await call('POST', '/apply', { versionId, expectedVersionId: (await call('GET', '')).data.active.id })
  await ask('POST', `/project-conversations/${conversationId}/turns`, { prompt })
  expect((await made()).spec).toMatchObject(expected)
})

test('a failed request can be retried on the page of its task, and a running one stopped in its project', async () => {
  const { server, ask, call, wait, generations } = await start()
  server.world.pace = 1
  const begin = async (prompt: string) => (await call('POST', '/generations', { requestId: prompt, prompt })).data
  const { id, conversationId } = await begin('搭一个读书工作台 #fail')
  for (const seconds of [0, 21, 20]) await wait(seconds)
  expect(await generations()).toMatchObject([{ id, status: 'failed', error: '读到一半，素材打不开了' }])
  await ask('POST', `/remote-jobs/${id}/retry`)
  await wait(0)
  await wait(20)
  expect(await generations()).toMatchObject([{ status: 'ready', conversationId }, { id }])
  const stopped = await begin('加一页「周复盘」')
  await wait(0)
  await ask('POST', `/project-turns/${stopped.id}/cancel`)
  expect((await generations())[0]).toMatchObject({ id: stopped.id, status: 'canceled' })
})

test('a model writes only the changes, may correct an invalid result once, and then the request fails', async () => {
  const runs = (type: string) => ({
    summary: '加了「跑步」页。',
    datasets: [
      {
        id: 'runs',
        label: '跑步',
        fields: [text('title', '路线'), date('date', '日期'), { ...text('km', '公里'), type }],
      },
    ],
    pages: [{ id: 'running', label: '跑步', blocks: [{ type: 'chart', title: '多远', datasetId: 'runs' }] }],
  })
  const [wrong, right] = ['text', 'number'].map((type) => `好的：\n\`\`\`json\n${JSON.stringify(runs(type))}\n\`\`\``)
  const answers = [wrong, right, wrong, '抱歉', '{"summary": "手表连不上这里", "pages": null}']
  const orders: WritingTask[] = []
  const write = (task: WritingTask) => {
    orders.push(task)
    return Promise.resolve(answers.shift()!)
  }
  const { call, useTemplate, wait, generations } = await start({ write, answer: () => Promise.resolve() })
  const baseVersionId = await useTemplate('product')
  const ask = async (prompt: string) => {
    await call('POST', '/generations', { requestId: prompt, prompt, baseVersionId })
    await wait(0)
    await wait(60)
    return (await generations())[0]
  }
  const { status, summary, versionId } = await ask('记我跑步，要有图')
  expect([status, summary]).toEqual(['ready', '加了「跑步」页'])
  expect(orders[0]!.draft).toContain('需求')
  expect(orders[1]!.refused).toEqual({ text: wrong, reason: '「多远」的数据里缺少数字字段' })
  const before = (await call('GET', `/versions/${baseVersionId}`)).data.spec
  const { pages, datasets } = (await call('GET', `/versions/${versionId}`)).data.spec
  expect(pages.slice(0, -1)).toEqual(before.pages)
  expect(datasets.slice(0, -1)).toEqual(before.datasets)
  expect(pages.at(-1)).toMatchObject({ label: '跑步', blocks: [{ id: 'runs_chart', type: 'chart' }] })

  expect(await ask('再来一页')).toMatchObject({ status: 'failed', error: expect.stringContaining('JSON') })
  expect(await ask('从手表导入')).toMatchObject({ status: 'failed', error: '手表连不上这里' })
  expect((await call('GET', '')).data.active.id).toBe(baseVersionId)
})

test('when two devices change a record or the workspace, the second one is told about the conflict', async () => {
  const { call, useTemplate } = await start()
  const first = await useTemplate('product')
  const second = await useTemplate('study')
  expect(await call('POST', '/apply', { versionId: first, expectedVersionId: first })).toMatchObject({
    status: 409,
    data: { error: { message: '工作台刚在别处更新过，刷新后再应用' } },
  })
  // The request is repeated, as after a lost response.
  expect((await call('POST', '/apply', { versionId: second, expectedVersionId: first })).status).toBe(200)

  const plans = '/datasets/plan/records'
  for (const title of ['线代', '英语']) await call('POST', plans, { id: 'a', values: { title } })
  await call('PATCH', `${plans}/a`, { revision: 1, values: { done: true } })
  expect((await call('PATCH', `${plans}/a`, { revision: 1, values: { title: '旧' } })).status).toBe(409)
  expect((await call('DELETE', `${plans}/a?revision=1`)).status).toBe(409)
  expect((await call('GET', plans)).data).toMatchObject({
    total: 1,
    completed: 1,
    items: [{ id: 'a', revision: 2, values: { title: '线代', done: true } }],
  })
})

test('records are sorted by the time that they are about, not by when they were written down', async () => {
  const { call, useTemplate } = await start()
  await useTemplate('opc')
  for (const [id, day] of [
    ['new', '02'],
    ['old', '01'],
  ])
    await call('POST', '/datasets/focus/records', { id, values: { occurred_at: `2026-03-${day}T08:00:00.000Z` } })
  const { items } = (await call('GET', '/datasets/focus/records')).data
  expect(items.map(({ id }: { id: string }) => id)).toEqual(['new', 'old'])
})

test('a plan counts on its planned day, and an edited record stays on the day of its creation', async () => {
  vi.setSystemTime('2026-03-02T04:00:00Z')
  const { ask, call, useTemplate } = await start()
  await ask('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'Asia/Shanghai' })
  await useTemplate('study')
  await call('POST', '/datasets/plan/records', { id: 'plan', values: { title: '线代', scheduled_on: '2026-03-03' } })
  await call('POST', '/datasets/plan/records', { id: 'undated', values: { title: '英语' } })
  vi.setSystemTime('2026-03-03T04:00:00Z')
  await call('PATCH', '/datasets/plan/records/undated', { revision: 1, values: { note: '第二天补的' } })
  const on = async (day: number) => {
    const [from, to] = [day, day + 1].map((at) => new Date(`2026-03-0${at}T00:00:00+08:00`).toISOString())
    return (await call('POST', '/records/search', { from, to })).data.items.map(({ id }: { id: string }) => id)
  }
  expect([await on(2), await on(3)]).toEqual([['undated'], ['plan']])
})

test('a request can remove a page, but not the last one, and the records stay', () => {
  const fields = [text('title', '标题')]
  const blocks = [ownList('a', '记录')]
  const pages = ['概览', '周复盘'].map((label) => ({ id: label, label, blocks }))
  const base = { schemaVersion: 1, title: '工作台', datasets: [dataset('a', '记录', fields)], pages }
  const { spec } = redesign(base, { prompt: '去掉「概览」页' })
  expect(spec).toEqual({ ...base, pages: pages.slice(1) })
  expect(() => redesign(spec, { prompt: '删掉「周复盘」页' })).toThrow('这是最后一页')
  expect(() => redesign(base, { prompt: '删掉「周复盘」页的备注' })).toThrow('没听懂')
})

test('a request about an existing page, or with a name for something else, adds no page', () => {
  const pages = [{ id: 'a', label: '需求', blocks: [ownList('a', '记录')] }]
  const base = { schemaVersion: 1, title: '工作台', datasets: [dataset('a', '记录', [text('title', '标题')])], pages }
  for (const prompt of ['给「需求」页加一个截止日期', '把标题改成「小屋」，再加一点颜色'])
    expect(() => redesign(base, { prompt })).toThrow('没听懂')
})

test('with twelve datasets, a new page replaces one from the catalogue that no page shows', () => {
  const own = Array.from({ length: 11 }, (_, at) => dataset(`a${at}`, '记录', [text('title', '标题')]))
  const { fields } = COMPONENT_CATALOG.functions.find(({ id }) => id === 'counter')!
  const pages = [{ id: 'home', label: '概览', blocks: [ownList('a0', '记录')] }]
  const base = { schemaVersion: 1, title: '工作台', datasets: [...own, dataset('counter', '计数', fields)], pages }
  const { spec } = redesign(base, { prompt: '加一页「旅行」' })
  expect(spec.datasets.map(({ id }) => id)).toEqual([...own.map(({ id }) => id), 'records'])
  expect(() => redesign(spec, { prompt: '加一页「读书」' })).toThrow('数据集最多 12 个')
})

test('a search finds records with all words, page by page, and its sums include all pages', async () => {
  const { call, useTemplate } = await start()
  await useTemplate('baby')
  const feed = async (at: number, values: object) => {
    const occurred_at = new Date(Date.UTC(2026, 2, 1, 0, at)).toISOString()
    await call('POST', '/datasets/baby_feed/records', { id: `f${at}`, values: { occurred_at, ...values } })
  }
  for (let at = 0; at < 65; at += 1)
    await feed(at, { food: at % 2 ? '南瓜泥' : '米粉', amount: 10, reaction: at === 1 ? '开心' : '' })
  const search = async (query: object) => (await call('POST', '/records/search', query)).data
  const sizes = []
  for (let cursor: string | undefined; cursor !== null;) {
    const page = await search({ cursor })
    sizes.push(page.items.length)
    expect(page.summary[0]).toMatchObject({ datasetId: 'baby_feed', count: 65, amount: 650 })
    cursor = page.nextCursor
  }
  expect(sizes).toEqual([30, 30, 5])
  expect((await search({ q: '南瓜 开心' })).items.map(({ id }: { id: string }) => id)).toEqual(['f1'])
})

test.each([
  ['baby', '刚喂了配方奶 120 毫升', { kind: '配方奶', amount: 120 }],
  ['baby', '三点亲喂左侧 9 分钟，右侧 7 分钟，吐了一点', { kind: '亲喂', left: 9, right: 7, note: '吐了一点' }],
  ['baby', '宝宝睡眠一个半小时', { minutes: 90 }],
  ['baby', '换了尿布，小便', { kind: '小便' }],
  ['opc', '客户 山下书店 已报价 6800 元', { title: '山下书店', status: '已报价', value: 6800 }],
  ['study', '错题：漏了左右分开讨论', { title: '漏了左右分开讨论' }],
  ['running', '昨天跑步 5 公里，感受不错', { date: '2027-01-01', title: '5 公里', text_2: '不错' }],
  ['running', '跑了 5 公里，一点也不累', { title: '5 公里', text_2: '一点也不累' }],
  // A bill, a plan, a timer and two stories aren't records.
  ['baby', '买配方奶 120 元', undefined],
  ['baby', '明天喂配方奶 120 毫升', undefined],
  ['opc', '专注 25 分钟', undefined],
  ['baby', '妈妈打了 40 分钟电话', undefined],
  ['baby', '带娃出门，母乳喂养，什么都不方便', undefined],
])('with the workspace %s, the chat message %s adds the record %o', async (template, said, values) => {
  vi.setSystemTime('2027-01-02T08:00:00')
  const { server, user, say, useTemplate, useRunning } = await start()
  await (template === 'running' ? useRunning() : useTemplate(template))
  await say(said)
  expect(server.records('workspaceRecords', user.id)).toMatchObject(values ? [{ values }] : [])
})

test.each([
  ['running', '跑步 5 公里', '记进工作台的[「跑步」](/custom?seg=page)了：「5 公里」。'],
  // In the chat, 专注 25 分钟 starts a timer.
  ['opc', '专注 25 分钟', '记进工作台的[「专注」](/custom?seg=rhythm)了：时长 25 分钟。'],
  // Two changes of the workspace, a question, and a user in danger, whom the chat has to help.
  ['running', '跑步页只显示 5 公里以上的', undefined],
  ['study', '把计划改成看板，分为数学、英语两栏', undefined],
  ['baby', '配方奶 120 毫升够吗', undefined],
  ['baby', '妈妈：不想活了', undefined],
])(
  'on the page of the workspace %s, %s gets the answer %s, and sending it twice adds no second record',
  async (template, text, said) => {
    const { server, user, call, useTemplate, useRunning } = await start()
    await (template === 'running' ? useRunning() : useTemplate(template))
    const send = async () => (await call('POST', '/records/from-text', { text, clientId: 'one' })).data.said
    expect([await send(), await send()]).toEqual([said, said])
    expect(server.records('workspaceRecords', user.id)).toHaveLength(said ? 1 : 0)
  },
)

test('a model adds a record by the names of its fields, and a corrected request changes the same record', async () => {
  const { server, user, useTemplate } = await start()
  await useTemplate('baby')
  const context = { world: server.world, userId: user.id, sessionId: null, origin: '', clientId: 'message:0' }
  const add = (name: string, values: object) =>
    executeTool(addWorkspaceRecord, context, { name, values, date: '2027-01-01', time: '07:30' })
  expect((await add('喂养', { 方式: '配方奶', 奶量: '120 毫升' })).said).toContain('07:30，「配方奶」，奶量 120 mL')
  await add('吸奶', { 奶量: 110 })
  await add('吸奶', { 奶量: 130 })
  const stands = [
    { datasetId: 'baby_pump', values: { amount: 130, occurred_at: expect.stringMatching(/^2027-01-01/) } },
  ]
  expect(server.records('workspaceRecords', user.id)).toMatchObject(stands)
  await expect(add('跑步', { 公里数: 5 })).rejects.toThrow('能记的有：\n- 喂养：方式')
})
