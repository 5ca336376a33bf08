import { creditsOf } from '../credits.ts'
import { createTestServer } from '../testServer.ts'
import { cloudPcOf } from './cloudPc.ts'
import { folderOf, writeFiles } from './projects/folder.ts'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

interface State {
  pc: { status: string; power: Record<string, boolean>; node: { updateStatus: string; updateError: string } } | null
  settings: object | null
  disk: { sizeGb: number; status: string; remainingCredits: number } | null
}

// The tests run at 13:00 local time in the middle of a month, because the server adds messages of its own in the
// mornings and evenings, and credits at the start of a month.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-11T13:00:00') }))
afterEach(() => void vi.useRealTimers())

async function open() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return { status: answer.status, body: (await answer.json()) as State & { error?: { message: string } } }
  }
  const read = async () => (await ask('GET', '/cloud-pc')).body
  return { server, world: server.world, userId: user.id, ask, read }
}

test('a cloud PC exists once it was started; it refuses to stop while a task runs, and stops by itself when idle', async () => {
  const { server, world, userId, ask, read } = await open()
  expect(await read()).toMatchObject({ pc: null, settings: null, disk: null })
  expect((await ask('POST', '/cloud-pc/power', { action: 'stop' })).status).toBe(409)
  world.pace = 1
  expect((await ask('POST', '/cloud-pc/power', { action: 'start' })).body.pc?.status).toBe('provisioning')
  await ask('POST', '/_test/cloud-pc', { phone: '13800000000', isOn: true })
  await ask('POST', '/remote-jobs', { title: '写一页', prompt: '写一页 #slow' })
  server.tick()
  const busy = await read()
  expect(busy.pc).toMatchObject({ status: 'running', runningTaskCount: 1, power: { canStop: false, canUpdate: false } })
  const refused = await ask('POST', '/cloud-pc/power', { action: 'stop' })
  expect([refused.status, refused.body.error?.message]).toEqual([409, '有任务执行中，结束后才能关机'])

  const [job] = world.records.table('remoteJobs').all(userId)
  world.records.table('remoteJobs').update(job!, { status: 'done', completedAt: new Date().toISOString() })
  server.tick(Date.now() + 2 * MINUTE)
  expect((await read()).pc?.status).toBe('running')
  server.tick(Date.now() + 4 * MINUTE)
  expect(cloudPcOf(world, userId, Date.now() + 4 * MINUTE).status).toBe('stopped')
})

test('a restart stops the cloud PC and starts it again; a failed update reports its error and can be tried again', async () => {
  const { world, userId, ask, read } = await open()
  await ask('POST', '/cloud-pc/power', { action: 'start' })
  await ask('POST', '/_test/cloud-pc', { phone: '13800000000', updateError: '磁盘空间不足' })
  expect((await read()).pc).toMatchObject({
    node: { updateStatus: 'failed', updateError: '磁盘空间不足' },
    power: { canUpdate: true },
  })
  expect((await ask('POST', '/cloud-pc/node/update')).body).toMatchObject({ status: 'updating' })
  expect((await read()).pc).toMatchObject({ node: { updateStatus: 'done', updateAvailable: false } })
  world.pace = 1
  world.records
    .table('cloudPcs')
    .all(userId)
    .forEach((pc) => {
      const long = new Date(Date.now() - MINUTE).toISOString()
      world.records.table('cloudPcs').update(pc, { startedAt: long, update: null })
    })
  expect((await ask('POST', '/cloud-pc/power', { action: 'restart' })).body.pc?.status).toBe('stopping')
  const later = (ms: number) => cloudPcOf(world, userId, Date.now() + ms).status
  expect([later(6000), later(26_000)]).toEqual(['starting', 'running'])
})

test('a disk is set up only if the credits cover its deposit, and is paid from the deposit once the credits are used up', async () => {
  const { server, world, userId, ask, read } = await open()
  const credits = creditsOf(world, userId)
  const init = (sizeGb: unknown) => ask('POST', '/cloud-pc/disk/init', { sizeGb, acceptDiskPolicy: true })
  expect((await init(20.5)).body.error?.message).toBe('请输入 20~500 之间的整数')
  expect((await init(200)).body.error?.message).toBe('积分不足，需要 720 积分')
  expect([(await read()).disk, credits.balance()]).toEqual([null, 500])
  for (const _ of ['sent', 'sent again']) await init(100)
  expect([(await read()).disk, credits.balance()]).toMatchObject([{ sizeGb: 100, remainingCredits: 360 }, 140])
  expect((await ask('POST', '/cloud-pc/disk/expand', { sizeGb: 200 })).status).toBe(402)

  const begun = Date.now()
  server.tick(begun + 6 * DAY)
  expect([(await read()).disk, credits.balance()]).toMatchObject([{ remainingCredits: 356 }, 0])
  server.tick(begun + 30 * DAY)
  expect((await read()).disk).toMatchObject({ status: 'exhausted', remainingCredits: 0 })
  expect(server.records('messages', userId)).toMatchObject([{ noticeType: 'cloud_pc_disk_expiry' }])

  const { id: projectId } = (await ask('POST', '/projects', { name: '春游' })).body as unknown as { id: string }
  const written = [{ paths: ['介绍.md'], bytes: new Uint8Array(1) }]
  await writeFiles(world, { userId, projectId }, written, null)
  server.tick(begun + 36 * DAY)
  expect(folderOf(world, userId, projectId)?.files).toHaveLength(1)
  server.tick(begun + 37 * DAY)
  await vi.waitFor(() => expect(folderOf(world, userId, projectId)).toBeUndefined())
  credits.earn(400, { label: '充值' })
  await ask('POST', '/cloud-pc/disk/renew')
  expect([(await read()).disk?.status, credits.balance()]).toEqual(['active', 40])
})

test('with a maxConcurrency of 1 the second task waits; values outside 1 to 20 are refused', async () => {
  const { server, world, ask } = await open()
  world.pace = 1
  expect((await ask('PATCH', '/cloud-pc/settings', { maxConcurrency: 21 })).status).toBe(400)
  expect((await ask('PATCH', '/cloud-pc/settings', { maxConcurrency: 1 })).body).toMatchObject({ maxConcurrency: 1 })
  for (const title of ['一', '二']) await ask('POST', '/remote-jobs', { title, prompt: '写 #slow' })
  server.tick()
  const { body } = await ask('GET', '/remote-jobs?withCounts=1')
  expect(body).toMatchObject({ concurrency: { running: 1, queued: 1 } })
})
