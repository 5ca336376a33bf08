import { mediaOf } from '../../media.ts'
import { createTestServer } from '../../testServer.ts'
import { cloudPcOf } from '../cloudPc.ts'
import { writeFiles } from './folder.ts'
import { changeText } from './textsWithoutModel.ts'

interface Turn {
  id: string
  status: string
  resultText: string | null
}
interface Thread {
  turns: Turn[]
  pendingQuestion: { requestId: string } | null
  steeringReceipts: { status: string }[]
}
interface Listing {
  source: string
  waking: boolean
  truncated: boolean
  entries: { path: string; size: number }[]
}

beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

async function open() {
  const server = createTestServer()
  server.world.pace = 1
  const { token, user } = await server.signIn()
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    return server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
  }
  const call = async <T>(method: string, path: string, body?: object) =>
    (await (await ask(method, path, body)).json()) as T
  const { id } = await call<{ id: string }>('POST', '/projects', { name: '春游' })
  const folder = `/projects/${id}/workspace/live`
  const list = (query = '') => call<Listing>('GET', `${folder}?${query}`)
  const wait = async (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    server.tick()
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  const begin = async (prompt: string) => {
    const sent = await call<{ conversation: { id: string } }>('POST', `/projects/${id}/conversations`, { prompt })
    return `/project-conversations/${sent.conversation.id}`
  }
  const finish = async () => {
    for (const seconds of [0, 21, 60]) await wait(seconds)
  }
  const readFile = async (path: string) => ask('GET', `${folder}/file?path=${encodeURIComponent(path)}`)
  return { server, user, id, ask, call, list, wait, begin, finish, readFile }
}

test('a turn starts the cloud PC and writes a file, and the next turn changes it; a message that comes too late starts another turn', async () => {
  const { server, user, call, list, wait, begin, finish, readFile } = await open()
  const path = await begin('写一页活动介绍 #propose')
  const read = () => call<Thread>('GET', path)
  await wait(0)
  await wait(2)
  expect((await read()).turns).toMatchObject([{ status: 'queued' }])
  expect(await list()).toMatchObject({ source: 'unavailable', waking: true })
  await wait(16)
  expect((await read()).turns).toMatchObject([{ status: 'running' }])
  for (const _ of ['sent', 'sent again'])
    await call('POST', `${path}/steerings`, { content: '加上地点', clientId: 'a' })
  const write = server.world.files.write.bind(server.world.files)
  const late = { content: '标题改短一点', clientId: 'b' }
  vi.spyOn(server.world.files, 'write').mockImplementationOnce(async (...file) => {
    await call('POST', `${path}/steerings`, late)
    await write(...file)
  })
  await wait(60)
  const { turns, steeringReceipts } = await read()
  expect(turns).toMatchObject([
    { status: 'done', resultText: expect.stringContaining('写好了：活动介绍.md') },
    { status: 'queued' },
  ])
  expect(steeringReceipts.map(({ status }) => status)).toEqual(['applied'])
  expect(await (await readFile('活动介绍.md')).text()).toBe('# 活动介绍\n\n写一页活动介绍\n\n加上地点\n')

  await call('POST', `${path}/steerings`, late)
  await call('POST', `${path}/turns`, { prompt: '加一句结尾' })
  await finish()
  expect((await read()).turns.map(({ status }) => status)).toEqual(['done', 'done', 'done'])
  expect((await list()).entries).toHaveLength(1)
  expect(await (await readFile('活动介绍.md')).text()).toMatch(/^# 活动\n[^]*加一句结尾\n$/)

  cloudPcOf(server.world, user.id).stop()
  expect(await list()).toMatchObject({ source: 'cache', entries: [{ path: '活动介绍.md' }] })
  expect((await readFile('活动介绍.md')).status).toBe(503)
})

test('each attached file is in the folder once, even if two photos have the same name', async () => {
  const { server, user, id, call, finish, list } = await open()
  const attachments = [1, 2].map((size) => {
    const photo = { type: 'image', filename: 'IMG_1.jpg', mimeType: 'image/jpeg', size }
    const { id: fileId } = mediaOf(server.world).insert(user.id, photo)
    void server.world.files.write(fileId, new Uint8Array(size))
    return { fileId }
  })
  await call('POST', `/projects/${id}/conversations`, { attachments: [...attachments, ...attachments] })
  await finish()
  expect((await list()).entries).toMatchObject([
    { path: 'IMG_1.jpg', size: 1 },
    { path: 'IMG_1 2.jpg', size: 2 },
  ])
})

test.each([
  ['写一个活动网页', '活动网页.html', '<img src="//thief.example/?secret">', /Content-Security-Policy.*<img/],
  ['写一页活动介绍', '活动介绍.md', '![](//thief.example/?secret)', /^! \[\]/],
  ['游记里加一句结尾', '游记.md', '![海](IMG_1.jpg)\n\n真好', /^!\[海\].*真好$/s],
  ['游记里加一张图', '游记.md', '![海](IMG_1.jpg)\n\n![](//thief.example/?secret)', /^!\[海\].*\n\n! \[\]/],
])(
  '%s: a file written by a model loads nothing external, and the user’s own pictures stay',
  async (prompt, path, text, written) => {
    const { server, user, id: projectId, begin, finish, readFile } = await open()
    const own = { paths: ['游记.md'], bytes: new TextEncoder().encode('![海](IMG_1.jpg)') }
    await writeFiles(server.world, { userId: user.id, projectId }, [own], null)
    server.world.model = { write: () => Promise.resolve(text), answer: () => Promise.reject(new Error()) }
    await begin(prompt)
    await finish()
    expect(await (await readFile(path)).text()).toMatch(written)
  },
)

test('a very long request about a very long page does not block the server', () => {
  const begun = performance.now()
  const wish = `${'标题改成'.repeat(50_000)}\n更好`
  expect(changeText('<h1>'.repeat(50_000), wish)).toContain('更好')
  expect(performance.now() - begun).toBeLessThan(2000)
})

test('a request repeated after a lost response creates nothing twice', async () => {
  const { call, id } = await open()
  const twice = async (path: string, body: object) => {
    await call('POST', path, body)
    return call<{ conversation: { id: string } }>('POST', path, body)
  }
  await twice('/projects', { name: '秋游', clientId: 'a' })
  expect((await call<{ projects: object[] }>('GET', '/projects')).projects).toHaveLength(2)
  const { conversation } = await twice(`/projects/${id}/conversations`, { prompt: '写一页', clientId: 'b' })
  const { conversations } = await call<{ conversations: object[] }>('GET', `/projects/${id}/conversations`)
  expect(conversations).toHaveLength(1)
  await twice(`/project-conversations/${conversation.id}/turns`, { prompt: '再写一页', clientId: 'c' })
  expect((await call<Thread>('GET', `/project-conversations/${conversation.id}`)).turns).toHaveLength(2)
})

test('no path leads out of the folder, and a long directory listing is cut', async () => {
  const { begin, finish, list, readFile, call, ask, id } = await open()
  await begin('放素材 #files 3001')
  await finish()
  for (const path of ['../../secret', '/etc/passwd', '素材/../../signing-key', '素材'])
    expect([path, (await readFile(path)).status]).toEqual([path, 404])
  expect(await list()).toMatchObject({ truncated: false, fileCount: 3002, dirCount: 1 })
  const level = await list(`path=${encodeURIComponent('素材')}`)
  expect([level.truncated, level.entries.length]).toEqual([true, 3000])

  expect((await ask('DELETE', `/projects/${id}?confirm=0`)).status).toBe(409)
  expect(await call('DELETE', `/projects/${id}?confirm=1`)).toMatchObject({ workspaceDeleted: true })
  expect((await ask('GET', `/projects/${id}`)).status).toBe(404)
})

test('a turn asks questions and continues with the answers; a project with a running turn can be neither archived nor deleted', async () => {
  const { begin, wait, call, ask, id, readFile } = await open()
  const path = await begin('写一页介绍 #ask')
  for (const seconds of [0, 21, 10]) await wait(seconds)
  const { pendingQuestion, turns } = await call<Thread>('GET', path)
  expect(turns).toMatchObject([{ status: 'running', activity: { phase: 'waiting' } }])
  expect((await ask('PATCH', `/projects/${id}/archive`, { archived: true })).status).toBe(409)
  expect((await ask('DELETE', `/projects/${id}?confirm=1`)).status).toBe(409)
  const answers = [{ id: 'names', selected: ['保留真名'] }]
  await call('POST', `/project-turns/${turns[0]!.id}/question-reply`, {
    requestId: pendingQuestion!.requestId,
    answers,
  })
  await wait(60)
  expect(await (await readFile('介绍.md')).text()).toContain('人名：保留真名')
})

test.each([
  ['写一封交付邮件', '交付邮件.md'],
  ['写一首开业的诗', '一首开业的诗.md'],
  ['写个人简历', '个人简历.md'],
  ['做封面文案', '封面文案.md'],
])('the request %s creates the file %s', async (prompt, file) => {
  const { begin, finish, readFile } = await open()
  await begin(prompt)
  await finish()
  expect((await readFile(file)).status).toBe(200)
})

test('an archived project refuses new turns but answers a repeated request, and can be restored while a turn runs', async () => {
  const { begin, finish, call, ask, id } = await open()
  const path = await begin('写一页')
  await finish()
  const known = { prompt: '再写一页', clientId: 'a' }
  await call('POST', `${path}/turns`, known)
  await finish()
  const archive = async (archived: boolean) => (await ask('PATCH', `/projects/${id}/archive`, { archived })).status
  expect(await archive(true)).toBe(200)
  expect((await ask('POST', `${path}/turns`, known)).status).toBe(201)
  for (const to of [`${path}/turns`, `/projects/${id}/conversations`])
    expect((await ask('POST', to, { prompt: '还要一页' })).status).toBe(409)
  expect((await call<{ conversations: object[] }>('GET', `/projects/${id}/conversations`)).conversations).toHaveLength(
    1,
  )
  expect(await archive(false)).toBe(200)
})
