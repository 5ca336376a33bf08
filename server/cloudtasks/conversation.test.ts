import { mediaOf } from '../media.ts'
import { messagesOf } from '../messages.ts'
import { todosOf } from '../resources/todos.ts'
import { createTestServer } from '../testServer.ts'
import type { World } from '../World.ts'
import { workOnTasks } from './worker.ts'

interface Thread {
  root: { id: string; forkFrom?: object }
  jobs: { id: string }[]
  latest: Record<string, unknown> & { id: string; status: string; activity: { stats: object } }
  steerings: { status: string; appliedStep: number | null }[]
  pendingLogin: { requestId: string } | null
  pendingQuestion: { requestId: string; questions: object[] } | null
}

beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

async function open(prompt = '写周报') {
  const server = createTestServer()
  const { world } = server
  world.pace = 1
  const { token, user } = await server.signIn()
  const call = async <T = { job: { id: string }; jobId: string; error?: object }>(
    method: string,
    path: string,
    body?: object,
  ) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const response = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return (await response.json()) as T
  }
  const { job } = await call('POST', '/remote-jobs', { title: '周报', prompt })
  const path = `/remote-jobs/${job.id}`
  const read = async (id = job.id) => call<Thread>('GET', `/remote-jobs/${id}/thread`)
  /** Lets time pass. The copy of `world` is like a server that was restarted: it only has the stored records. */
  const wait = async (seconds: number, on: World = { ...world }) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    workOnTasks(on, Date.now())
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  const say = async (content: string) => call('POST', `${path}/messages`, { content })
  const finish = async () => {
    await wait(0)
    await wait(200)
  }
  const outputs = async (jobId = '', id = job.id) =>
    (
      await call<{ outputs: { fileId: string; filename: string }[] }>(
        'GET',
        `/remote-jobs/${id}/artifacts?jobId=${jobId}`,
      )
    ).outputs
  const written = async (id = job.id) =>
    new TextDecoder().decode(await world.files.read((await outputs('', id))[0]!.fileId))
  return { world, userId: user.id, id: job.id, path, call, read, wait, say, finish, outputs, written }
}

test('a message sent to a running round is applied at its next step; one sent after its end starts the next round', async () => {
  const { world, userId, id, path, call, read, wait, say, finish, outputs, written } = await open('写周报 #propose')
  await wait(0)
  await wait(5)
  await say('加上天气')
  expect((await read()).steerings).toMatchObject([{ status: 'received', appliedStep: null }])
  await wait(10)
  expect((await read()).steerings).toMatchObject([{ status: 'applied', appliedStep: 2 }])
  await wait(200)
  expect(await written()).toContain('补充：加上天气')

  await say('再做一份表格')
  await finish()
  const { jobs, latest } = await read()
  expect(latest).toMatchObject({ status: 'done', artifactCount: 2, workspaceVersions: 2 })
  const names = async (jobId: string) => (await outputs(jobId)).map(({ filename }) => filename)
  expect([await names(jobs[0]!.id), await names(latest.id)]).toEqual([['周报.md'], ['周报.csv', '周报.md']])

  const fileOf = ({ fileId }: { fileId: string }) => mediaOf(world).find(userId, fileId)!
  for (const file of await outputs(latest.id)) mediaOf(world).update(fileOf(file), { coverId: 'cover' })
  const { job } = await call('POST', `${path}/fork`, { versionJobId: latest.id, prompt: '换个开头' })
  const copies = await outputs('', job.id)
  expect(copies.map((copy) => fileOf(copy).coverId)).toEqual([undefined, undefined])
  expect(copies.map(({ filename }) => filename)).toEqual(['周报.csv', '周报.md'])
  expect((await outputs()).some(({ fileId }) => copies.some((copy) => copy.fileId === fileId))).toBe(false)
  expect((await read(job.id)).root.forkFrom).toEqual({ title: '周报', versionNo: 2 })
  expect((await read(id)).jobs).toHaveLength(2)
  expect(await call('GET', `${path}/credits`)).toMatchObject({ totalCredits: expect.any(Number), rounds: [{}, {}] })
})

test('a file is not named after a first request that failed', async () => {
  const { read, say, finish, outputs } = await open('安排妈妈的生日 #fail')
  await finish()
  expect((await read()).latest.status).toBe('failed')
  await say('整理这周的账单')
  await finish()
  expect(await outputs()).toMatchObject([{ filename: '整理这周的账单.md' }])
})

test('a message sent while the file is being written starts the next round', async () => {
  const { world, userId, path, call, read, wait, say, finish, written } = await open()
  const { id: fileId } = mediaOf(world).insert(userId, {
    type: 'image',
    filename: '照片.png',
    mimeType: 'image/png',
    size: 1,
  })
  const write = world.files.write.bind(world.files)
  vi.spyOn(world.files, 'write').mockImplementationOnce(async (...file) => {
    expect((await read()).latest).toMatchObject({ status: 'running', currentStep: '第 1 步 · 动笔写', progress: 0 })
    await call('POST', `${path}/messages`, { content: '', attachments: [{ fileId }] })
    await say('加上天气')
    await write(...file)
  })
  await wait(0)
  await vi.waitFor(async () =>
    expect(await read()).toMatchObject({
      jobs: [{ status: 'done' }, { status: 'queued' }],
      steerings: [{ status: 'pending' }],
    }),
  )
  await finish()
  expect(await written()).toMatch(/补充：加上天气[^]*照片\.png/)
})

test('questions can be answered while the round waits, or an hour later from the card in the chat', async () => {
  const { world, userId, path, call, read, wait, say, finish, written } = await open()
  await finish()
  await say('写一页 #ask')
  await wait(0)
  await wait(30)
  const { pendingQuestion, latest } = await read()
  expect([latest.status, pendingQuestion?.questions.length]).toEqual(['waiting_question', 2])
  expect(await say('快一点')).toMatchObject({ error: { message: expect.stringContaining('请先回答') } })
  const { requestId } = pendingQuestion!
  const answers = [
    { id: 'names', selected: [], custom: '只写姓' },
    { id: 'parts', selected: ['下周留意什么'] },
  ]
  for (const _ of ['answered', 'asked again']) await call('POST', `${path}/question-reply`, { requestId, answers })
  expect((await read()).latest.status).toBe('running')
  await wait(200)
  expect(await written()).toMatch(/人名：只写姓[^]*下周留意什么/)

  await say('再写一页 #ask')
  await wait(0)
  await wait(30)
  await wait(3600)
  expect((await read()).latest).toMatchObject({ status: 'paused', error: '等待确认超时' })
  const cardOf = () =>
    messagesOf(world)
      .all(userId)
      .flatMap(({ sessionId, card }) => (sessionId || !card ? [] : [card as { id: string; status: string }]))
  const [card] = cardOf()
  const late = { requestId: card!.id, answers: [{ id: 'names', selected: ['保留真名'] }] }
  const { jobId } = await call('POST', `${path}/question-reanswer`, late)
  expect(await call('POST', `${path}/question-reanswer`, late)).toEqual({ jobId })
  expect(cardOf()).toMatchObject([{ status: 'answered', canReanswer: false, reansweredAt: expect.any(String) }])
  await finish()
  expect((await read()).latest).toMatchObject({ id: jobId, status: 'done' })
  expect(await written()).toContain('人名：保留真名')

  // The card with the questions must stop asking if the user continues the task without answering, or deletes it.
  for (const [status, goOn] of [
    ['answered', () => say('都可以，写吧')],
    ['canceled', () => call('DELETE', path)],
  ] as const) {
    await say('写第三页 #ask')
    await wait(0)
    await wait(30)
    await wait(3600)
    expect(cardOf().at(-1)).toMatchObject({ status: 'expired' })
    await goOn()
    expect(cardOf().at(-1)).toMatchObject({ status, canReanswer: false })
    await finish()
  }
})

test('a login asks for a code, and sends a new screenshot on request', async () => {
  const { world, userId, path, call, read, wait, say, finish } = await open()
  await finish()
  await say('写一页 #login')
  const pictures = () =>
    messagesOf(world)
      .all(userId)
      .filter(({ type }) => type === 'image').length
  const reply = async (value: string) =>
    call('POST', `${path}/login-reply`, { requestId: (await read()).pendingLogin?.requestId, value })
  await wait(0)
  await wait(30)
  await wait(1)
  expect([(await read()).latest.status, pictures()]).toEqual(['waiting_input', 1])
  expect(await reply('什么？')).toMatchObject({ error: {} })
  await reply('重新截图')
  expect((await read()).latest).toMatchObject({ currentStep: '登录中，准备执行', loginUrl: expect.any(String) })
  await wait(5)
  expect([(await read()).latest.status, pictures()]).toEqual(['waiting_input', 2])
  await reply('123456')
  await wait(200)
  expect((await read()).latest.status).toBe('done')
  expect(await call('GET', '/remote-jobs/auth-states')).toMatchObject({ states: [{ domain: 'notes.example.com' }] })
  await call('DELETE', path)
  const left = mediaOf(world)
    .all(userId)
    .map(({ filename }) => filename)
  expect([left.includes('登录截图.png'), left.includes('周报.md')]).toEqual([false, true])
})

test('a round proposes todos, is cut off at its traffic limit, pauses, continues and is canceled', async () => {
  const { world, userId, path, call, read, wait, say, finish } = await open()
  await finish()
  await say('写一页 #propose #traffic #pause')
  await wait(0)
  const { id } = (await read()).latest
  await wait(20)
  expect((await read()).latest).toMatchObject({ egress: { blocked: false, hardLimitBytes: 200 * 2 ** 20 } })
  await wait(10)
  const [bytesOut, status] = [200 * 2 ** 20, 'running']
  expect((await read()).latest).toMatchObject({ status, egress: { blocked: true, bytesOut, domains: [{ bytesOut }] } })
  const { items } = await call<{ items: { id: string }[] }>('GET', `/agent-tools/proposals?jobId=${id}`)
  expect(items).toHaveLength(1)
  for (const _ of ['tapped', 'tapped twice']) await call('POST', `/agent-tools/proposals/${items[0]!.id}/confirm`, {})
  expect(todosOf(world).all(userId)).toHaveLength(2)
  await wait(200)
  expect((await read()).latest).toMatchObject({ status: 'paused', artifactCount: 1 })
  for (const _ of ['once', 'twice']) await call('POST', `/remote-jobs/${id}/continue`, {})
  await wait(0)
  await wait(5)
  expect((await read()).jobs).toHaveLength(3)
  await call('POST', `${path}/cancel`, {})
  const [{ id: lastWords } = {}] = messagesOf(world).all(userId).slice(-1)
  expect((await read()).latest).toMatchObject({ status: 'canceled', artifactCount: 1, messageId: lastWords })
})
