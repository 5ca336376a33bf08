import { mediaOf } from '../media.ts'
import { messagesOf } from '../messages.ts'
import { createTestServer } from '../testServer.ts'
import { userClock } from '../userClock.ts'
import type { describeTask } from './jobs.ts'
import { workOnTasks } from './worker.ts'

type Task = ReturnType<typeof describeTask>
const MINUTE = 60_000

async function open() {
  const server = createTestServer()
  const { world } = server
  world.pace = 1
  const { token, user } = await server.signIn()
  async function call<T = { job: { id: string }; reused: boolean }>(method: string, path: string, body?: object) {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const response = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return (await response.json()) as T
  }
  const create = async (prompt: string, more: object = {}) =>
    (await call('POST', '/remote-jobs', { title: prompt.slice(0, 12), prompt, ...more })).job.id
  const list = async (query = '') =>
    call<{ jobs: Task[]; nextCursor: string | null; counts: object; concurrency: object; archivedCount: number }>(
      'GET',
      `/remote-jobs?${query}`,
    )
  const read = async (id: string) => (await list()).jobs.find((task) => task.id === id)!
  const written = async (id: string) => {
    await vi.waitFor(async () => expect((await read(id)).status).toBe('done'))
    const [fileId = ''] = (await read(id)).artifactFileIds ?? []
    return new TextDecoder().decode(await world.files.read(fileId))
  }
  return { server, world, userId: user.id, call, create, list, read, written }
}

test("a document quotes this week's diaries, or says that it may not read them; its activity lists only what was really done", async () => {
  const { server, world, userId, create, read, written, call } = await open()
  const today = userClock(world, userId).day()
  await call('POST', '/diaries', { content: '傍晚去江边走了走', date: today })
  await call('POST', '/diaries', { content: '很久以前的一天', date: '2020-01-01' })
  const { id: fileId } = mediaOf(world).insert(userId, { filename: '去哪.txt', size: 4, mimeType: '', type: 'file' })
  // 海边 in GBK, the encoding of text files on Chinese Windows.
  await world.files.write(fileId, Uint8Array.of(0xba, 0xa3, 0xb1, 0xdf))
  const free = await create('把这周的日记整理成一份总结', { attachments: [{ fileId }] })
  const closed = await create('把这周的日记整理成一个网页', { permissions: { privacy: { diaries: false } } })
  server.tick()
  const text = await written(free)
  expect(text).toMatch(/> 海边.*> 傍晚去江边走了走/s)
  expect(text).not.toContain('很久以前')
  const page = await written(closed)
  expect(page).toMatch(/^<!doctype html>.*关闭了「日记」/s)
  expect(page).not.toContain('江边')
  const [, summary, file] = messagesOf(world)
    .all(userId)
    .filter(({ sessionId }) => sessionId === `task:${free}`)
  expect(summary?.content).toContain('引用了 1 篇日记')
  expect(file?.type).toBe('file')
  expect((await read(free)).egress).toBeNull()
  expect(await call('GET', `/remote-jobs/${free}/activity`)).toMatchObject({
    activity: {
      items: [{ text: '读 1 篇日记' }, { text: '读「去哪.txt」' }, { text: '动笔写' }],
      stats: { create: 1, read: 1, other: 1 },
    },
  })
})

test('a table of expenses holds the bills and no diary; the user is told that a weekly request was done only once', async () => {
  const { server, world, userId, call, create, written } = await open()
  const date = userClock(world, userId).day()
  await call('POST', '/diaries', { content: '傍晚去江边走了走', date })
  await call('POST', '/finance/records', { type: 'expense', amount: 26, category: '餐饮', description: '午饭', date })
  const task = await create('每周一统计这个月的开支，做成表格')
  server.tick()
  expect((await written(task)).split('\r\n').slice(1)).toEqual([`"账单","${date}","支出 26 元，餐饮，午饭"`, ''])
  expect(messagesOf(world).all(userId).at(-2)?.content).toContain('只做了这一次')
})

test('two tasks run at a time while the third waits, and a failed task reports the reason', async () => {
  const { server, create, read, list } = await open()
  const ids = [await create('写一页 #fail'), await create('写两页 #slow'), await create('写三页')]
  server.tick(Date.now() - 10_000)
  expect(await Promise.all(ids.map(async (id) => (await read(id)).status))).toEqual(['running', 'running', 'queued'])
  expect(await read(ids[0]!)).toMatchObject({
    currentStep: expect.stringMatching(/^第 \d 步 · /),
  })
  expect(await list('withCounts=1&status=queued')).toMatchObject({
    concurrency: { running: 2, queued: 1 },
    counts: { total: 3, byStatus: { queued: 1 } },
    jobs: [{ id: ids[2] }],
  })
  server.tick(Date.now() + MINUTE)
  await vi.waitFor(async () => expect((await read(ids[0]!)).status).toBe('failed'))
  expect(await read(ids[0]!)).toMatchObject({ error: '读到一半，素材打不开了', completedAt: expect.any(String) })
  vi.spyOn(server.world.files, 'write').mockRejectedValue(Object.assign(new Error(), { code: 'ENOSPC' }))
  server.tick()
  await vi.waitFor(async () => expect((await read(ids[2]!)).error).toContain('磁盘满了'))
})

test('after a crash the server continues the task, and a crash while it was writing leads to no second file', async () => {
  const { server, world, userId, create, written } = await open()
  const id = await create('写一页')
  server.tick()
  // Two servers that share nothing but the records, as after a restart.
  for (const restarted of [{ ...world }, { ...world }]) workOnTasks(restarted, Date.now() + MINUTE)
  expect(await written(id)).toContain('# 写一页')
  workOnTasks({ ...world }, Date.now() + 2 * MINUTE)
  const count = (table: string) => server.records(table, userId).length
  expect([count('media'), count('remoteJobs'), count('messages')]).toEqual([1, 1, 3])
})

test('a repeated request creates no second task, and messages sent before the task existed belong to it', async () => {
  const { world, userId, call, list } = await open()
  const draftSessionId = 'task:draft-1'
  await call('POST', '/messages/text', { content: '写一页', sessionId: draftSessionId })
  const request = { title: '一页', prompt: '写一页', draftSessionId, skipUserMessage: true, idempotencyKey: 'k' }
  const first = await call('POST', '/remote-jobs', request)
  expect(await call('POST', '/remote-jobs', request)).toEqual({ job: first.job, reused: true })
  expect((await list()).jobs).toHaveLength(1)
  expect(messagesOf(world).all(userId)).toMatchObject([{ content: '写一页', sessionId: `task:${first.job.id}` }])
})

test('tasks are listed in pages, pinned, archived and deleted', async () => {
  const { server, create, call, list, read, written } = await open()
  const ids: string[] = []
  for (const name of ['一', '二', '三', '四', '五']) ids.push(await create(`写第${name}页`))
  await call('PATCH', `/remote-jobs/${ids[0]}/pin`, { pinned: true })
  const first = await list('limit=2')
  expect(first.jobs[0]?.id).toBe(ids[0])
  await create('中途来的')
  const rest = await list(`limit=9&cursor=${encodeURIComponent(first.nextCursor!)}`)
  expect([...first.jobs, ...rest.jobs].map(({ id }) => id).sort()).toEqual([...ids].sort())

  const path = `/remote-jobs/${ids[1]}`
  expect(await call('DELETE', path)).toMatchObject({ error: { message: '任务还在执行中，结束后才能操作' } })
  server.tick()
  server.tick(Date.now() + MINUTE)
  await written(ids[1]!)
  const { lastSeenAt } = await call<{ lastSeenAt: string }>('POST', `${path}/seen`, {})
  expect(lastSeenAt >= (await read(ids[1]!)).completedAt!).toBe(true)
  await call('PATCH', `${path}/archive`, { archived: true })
  expect(await list('archived=1')).toMatchObject({ jobs: [{ id: ids[1] }], archivedCount: 1 })
  await call('DELETE', path)
  expect((await list('archived=1')).jobs).toEqual([])
  const { files } = await call<{ files: object[] }>('GET', '/upload/files')
  expect(files[0]).toMatchObject({ type: 'office-doc' })
})
