/*
 * Exercises the workspace API from outside, through signed-in HTTP requests to a test server, and
 * checks what a client would see: statuses, error messages and stored data. Each test begins with
 * `start`, which creates its own server and hands back `call` for single requests and
 * `useTemplate` for putting a template live. Generations finish only as time passes, so that test
 * moves the server's clock with `tick` instead of waiting. The other tests cover templates,
 * conflicting edits from two devices, and paged search.
 */
import { createTestServer } from './testServer.ts'

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const response = await server.fetch(`/api/custom-workspace${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}` },
      body: body && JSON.stringify(body),
    })
    // The body is parsed for failures as well, so a route that answers with no body at all would
    // make `call` reject.
    return { status: response.status, data: await response.json() }
  }
  // Reads the live version just before applying, so a second template can replace the first
  // without a conflict; before the first there is none, and `null` is sent.
  const useTemplate = async (templateId: string) => {
    const { id } = (await call('POST', '/versions', { templateId })).data
    await call('POST', '/apply', { versionId: id, expectedVersionId: (await call('GET', '')).data.active?.id ?? null })
    return id as string
  }
  return { server, call, useTemplate }
}

test('every template can be composed again as it is', async () => {
  const { call } = await start()
  for (const { spec } of (await call('GET', '/templates')).data)
    expect(await call('POST', '/versions/compose', { spec, summary: '' })).toMatchObject({ status: 201 })
})

// Columns: template to start from (none builds a new workspace), prompt, label of the page to look
// at, and that page's block types.
test.each([
  ['product', '在我的工作台里加一个「周复盘」页，能按日期记录本周成果、遇到的卡点和下一步。', '周复盘', 'list'],
  ['product', '加一页「周复盘」', '周复盘', 'list'],
  ['product', '把当前页的记录列表改成看板，分为待处理、进行中、已完成三栏，沿用已有记录和字段。', '需求', 'board'],
  ['product', '改成看板', '需求', 'board'],
  ['baby', '把工作台的首页改成概览，让我能看到本周记录数量，并从首页直接新增常用记录。', '今日', 'stats form'],
  [undefined, '帮我搭一个读书工作台。用看板整理想读、在读和读完的书，再加一页随手记摘录。', '书单', 'board'],
  [undefined, '帮我搭一个学习工作台，包含今日计划、学习进度和错题回顾。', '今日计划', 'stats list'],
])('from %s, %s', async (template, prompt, label, types) => {
  const { server, call, useTemplate } = await start()
  const baseVersionId = template && (await useTemplate(template))
  const request = { requestId: 'r', prompt, baseVersionId, pageId: 'requirements' }
  const { id } = (await call('POST', '/generations', request)).data
  // Sending the same `requestId` again must return the first generation, not start another.
  expect((await call('POST', '/generations', request)).data.id).toBe(id)
  server.tick(Date.now() + 5000)
  expect((await call('GET', '')).data.generations[0]).toMatchObject({ status: 'queued', executionStatus: 'running' })
  server.tick(Date.now() + 60_000)
  const [generation] = (await call('GET', '')).data.generations
  expect(generation).toMatchObject({ status: 'ready' })
  const { spec } = (await call('GET', `/versions/${generation.versionId}`)).data
  const page = spec.pages.find((each: { label: string }) => each.label === label)
  // A `Set` keeps the order of first appearance, so blocks `stats`, `form`, `form` give `stats
  // form`.
  expect([...new Set(page.blocks.map((block: { type: string }) => block.type))].join(' ')).toBe(types)
  expect((await call('POST', '/versions/compose', { spec, summary: '' })).status).toBe(201)
})

test('of two devices the second hears that a record or the workspace has changed', async () => {
  const { call, useTemplate } = await start()
  const first = await useTemplate('product')
  const second = await useTemplate('study')
  // `second` is live by now, so a device that still expects `first` is refused.
  expect(await call('POST', '/apply', { versionId: first, expectedVersionId: first })).toMatchObject({
    status: 409,
    data: { error: { message: '工作台刚在别处更新过，刷新后再应用' } },
  })
  // The answer to the first try was lost.
  expect((await call('POST', '/apply', { versionId: second, expectedVersionId: first })).status).toBe(200)

  const plans = '/datasets/plan/records'
  // Both posts carry the id `a`: the second adds nothing and changes nothing, hence `total: 1` and
  // the title 线代 below.
  for (const title of ['线代', '英语']) await call('POST', plans, { id: 'a', values: { title } })
  await call('PATCH', `${plans}/a`, { revision: 1, values: { done: true } })
  // The patch before raised the revision to 2, so whoever still holds 1 may neither change nor
  // delete the record.
  expect((await call('PATCH', `${plans}/a`, { revision: 1, values: { title: '旧' } })).status).toBe(409)
  expect((await call('DELETE', `${plans}/a?revision=1`)).status).toBe(409)
  expect((await call('GET', plans)).data).toMatchObject({
    total: 1,
    completed: 1,
    items: [{ id: 'a', revision: 2, values: { title: '线代', done: true } }],
  })
})

test('a search finds all words, page by page, and counts what the pages hold together', async () => {
  const { call, useTemplate } = await start()
  await useTemplate('baby')
  // `at` counts minutes from midnight UTC on 1 March (months start at 0), so each record gets its
  // own time and 64 becomes 01:04.
  const feed = async (at: number, values: object) => {
    const occurred_at = new Date(Date.UTC(2026, 2, 1, 0, at)).toISOString()
    await call('POST', '/datasets/baby_feed/records', { id: `f${at}`, values: { occurred_at, ...values } })
  }
  for (let at = 0; at < 65; at += 1)
    await feed(at, { food: at % 2 ? '南瓜泥' : '米粉', amount: 10, reaction: at === 1 ? '开心' : '' })
  const search = async (query: object) => (await call('POST', '/records/search', query)).data
  const sizes = []
  // Starts `undefined`, which JSON leaves out, and ends when the server sends `null` after the
  // last page.
  for (let cursor: string | undefined; cursor !== null;) {
    const page = await search({ cursor })
    sizes.push(page.items.length)
    expect(page.summary[0]).toMatchObject({ datasetId: 'baby_feed', count: 65, amount: 650 })
    cursor = page.nextCursor
  }
  expect(sizes).toEqual([30, 30, 5])
  // The words match in different fields: 32 records hold 南瓜泥, but only `f1` is also 开心.
  expect((await search({ q: '南瓜 开心' })).items.map(({ id }: { id: string }) => id)).toEqual(['f1'])
})
