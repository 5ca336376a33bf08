import { TextWriter, Uint8ArrayReader, ZipReader, type FileEntry } from '@zip.js/zip.js'
import { addMessage } from '../messages.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import { createTestServer } from '../testServer.ts'
import { clearOldArchives } from './exports.ts'

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const call = async (method: string, path: string, body?: object | FormData) => {
    const response = await server.fetch(`/api${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}` },
      body: body instanceof FormData || !body ? body : JSON.stringify(body),
    })
    return { status: response.status, data: await response.json() }
  }
  const finish = async (request: object) => {
    const { taskId } = (await call('POST', '/export', request)).data
    await vi.waitFor(async () => expect((await call('GET', `/export/tasks/${taskId}`)).data.status).toBe('completed'))
    return taskId as string
  }
  return { server, call, finish }
}

test('the archive contains the chosen kinds and days with their pictures, and runs no script from the texts', async () => {
  const { server, call, finish } = await start()
  const form = new FormData()
  form.append('file', new File([drawPicture()], 'sea.png', { type: 'image/png' }))
  const { id } = (await call('POST', '/upload/image', form)).data
  await call('POST', '/diaries', { content: '看海<script>alert(1)</script>', date: '2026-03-08', imageIds: [id] })
  await call('POST', '/diaries', { content: '更早的一天', date: '2026-02-01' })
  await call('POST', '/goals', { title: '学西语' })

  const taskId = await finish({ types: ['diary'], startDate: '2026-03-01' })
  const { downloadUrl } = (await call('GET', `/export/tasks/${taskId}/download`)).data
  // Browsers download without a token, so the URL must work without one.
  const bytes = new Uint8Array(await (await server.fetch(downloadUrl)).arrayBuffer())
  const entries = await new ZipReader(new Uint8ArrayReader(bytes), { useWebWorkers: false }).getEntries()
  expect(entries.map(({ filename }) => filename)).toEqual(['index.html', '日记.md', `files/${id}.png`])
  const page = await (entries[0] as FileEntry).getData(new TextWriter())
  expect(page).toContain('看海&lt;script&gt;')
  expect(page).toContain(`<img src="files/${id}.png"`)
  expect(page).not.toMatch(/更早的一天|学西语|<script/)
  expect((await server.fetch(downloadUrl.replace(/Signature=./, 'Signature=x'))).status).toBe(403)
})

/** The pages in the archive, by name. */
async function unpack(server: ReturnType<typeof createTestServer>, id: string) {
  const archive = await server.world.files.read(id)
  const entries = await new ZipReader(new Uint8ArrayReader(archive!), { useWebWorkers: false }).getEntries()
  const read = async (entry: FileEntry) => [entry.filename, await entry.getData(new TextWriter())]
  return Object.fromEntries(await Promise.all((entries as FileEntry[]).map(read))) as Record<string, string>
}

test.each([
  ['Pacific/Auckland', '2026-03-07T11:30:00Z', '2026-03-08T10:45:00Z'],
  ['Asia/Shanghai', '2026-03-07T16:30:00Z', '2026-03-08T15:45:00Z'],
])(
  'a day in %s is exported completely and with local times, whatever the time zone of the server',
  async (timeZone, early, late) => {
    const { server, call, finish } = await start()
    await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone })
    const user = (await call('GET', '/auth/me')).data as { id: string }
    vi.useFakeTimers({ toFake: ['Date'] })
    const write = (at: number | string, content: string) => {
      vi.setSystemTime(at)
      addMessage(server.world, user.id, { source: 'daily_note', content })
    }
    write(early, '睡不着')
    write(late, '晚安')
    write(Date.parse(late) + 3600_000, '第二天')
    vi.useRealTimers()
    const { heatmap } = (await call('GET', '/notes/stats/heatmap')).data as { heatmap: object }
    expect(heatmap).toEqual({ '2026-03-08': 2, '2026-03-09': 1 })
    const id = await finish({ types: ['note'], startDate: '2026-03-08', endDate: '2026-03-08' })
    const words = (await unpack(server, id))['随记.md']
    expect(words).toMatch(/2026-03-08 00:30\s+睡不着\s+## 2026-03-08 23:45\s+晚安/)
    expect(words).not.toContain('第二天')
  },
)

test('the exported chat is complete without the server, and private messages are only marked as private', async () => {
  const { server, call, finish } = await start()
  const user = (await call('GET', '/auth/me')).data as { id: string }
  const upload = async (filename: string) => {
    const form = new FormData()
    form.append('file', new File([drawPicture()], filename, { type: 'image/png' }))
    return ((await call('POST', '/upload/image', form)).data as { id: string }).id
  }
  const [drawn, chosen, hidden] = [await upload('a.png'), await upload('b.excalidraw'), await upload('c.png')]
  const folder = (await call('POST', '/drive/folders', { name: '旅行' })).data as { id: string }
  const picture = `![海](http://a/api/media/${drawn}?Expires=1)`
  const cards = [{ type: 'habit', id: 'h1', name: '早睡' }]
  const messages = [
    { content: `画好了\n\n${picture}\n\n[[card:habit:h1]]\n\n慢慢来`, role: 'assistant', cards },
    { references: [{ fileId: chosen }] },
    { type: 'location', locationName: '滨江步道' },
    { type: 'directory', folderId: folder.id },
    { type: 'image', content: '体检报告', imageFileIds: [hidden] },
    { references: [{ fileId: hidden }] },
  ] as const
  for (const message of messages) addMessage(server.world, user.id, message as object)
  await call('POST', `/privacy/vault/files/${hidden}/toggle`, { privacy: true })
  const pages = await unpack(server, await finish({ types: ['chat'] }))
  expect(Object.keys(pages)).toEqual(['index.html', '聊天.md', `files/${drawn}.png`, `files/${chosen}.excalidraw`])
  const entries = pages['聊天.md']!.split(/\n*## .*\n*/).slice(1)
  expect(entries).toEqual([
    `画好了\n\n习惯打卡：早睡。每天\n\n慢慢来\n\n![a.png](files/${drawn}.png)`,
    `![b.excalidraw](files/${chosen}.excalidraw)`,
    '滨江步道',
    '文件夹：旅行。0 个文件夹、0 个文件',
    '隐私内容',
    '隐私内容',
  ])
})

test('an exported call contains its transcript, and a running export is in the history', async () => {
  const { server, call, finish } = await start()
  const transcript = [
    { role: 'user', content: '想去旅行' },
    { role: 'assistant', content: '去哪里？' },
  ]
  await call('POST', '/ai/call/records', { durationSec: 90, transcript })
  const running = (await call('POST', '/export', { types: ['chat'] })).data as { taskId: string }
  expect((await call('GET', '/export/history')).data).toMatchObject([{ id: running.taskId, status: 'processing' }])
  const words = (await unpack(server, await finish({ types: ['chat'] })))['聊天.md']
  expect(words).toMatch(/时长 1 分 30 秒.*我：想去旅行\n\n小汐：去哪里？/s)
})

test('the archive contains everything that was written about a goal, and the times of todos and diaries', async () => {
  const { server, call, finish } = await start()
  const { id } = (await call('POST', '/goals', { title: '学西语', why: '想去安第斯' })).data
  await call('POST', '/goals', { title: '学游泳', why: '还没想好' })
  await call('POST', `/goals/${id}/complete`)
  await call('POST', '/todos', { title: '上课', date: '2026-03-08', time: '19:00', endTime: '20:30' })
  await call('POST', '/diaries', { content: '看海', date: '2026-03-08', time: '21:40' })
  await call('POST', '/diaries', { content: '晨跑', date: '2026-03-08', time: '07:10' })
  const pages = await unpack(server, await finish({ types: ['goal', 'todo', 'diary'] }))
  expect(pages['目标.md']).toContain('WHY：想去安第斯')
  expect(pages['目标.md']).not.toContain('还没想好')
  expect(pages['待办.md']).toContain('2026-03-08 19:00-20:30')
  expect(pages['日记.md']).toMatch(/2026-03-08 07:10\s+晨跑\s+## 2026-03-08 21:40\s+看海/)
})

test('a goal is exported if it was active on any of the chosen days', async () => {
  const { server, call, finish } = await start()
  const begin = async (title: string) => (await call('POST', '/goals', { title, createdDate: '2026-01-05' })).data
  await begin('学西语')
  const { id } = await begin('学游泳')
  await call('POST', `/goals/${id}/complete`, { completedDate: '2026-02-01' })
  const pages = await unpack(server, await finish({ types: ['goal'], startDate: '2026-02-02', endDate: '2026-03-03' }))
  expect(pages['目标.md']).toMatch(/学西语(?!.*学游泳)/s)
})

test("the dates of a goal are those in the user's time zone, even in the early morning", async () => {
  const { server, call, finish } = await start()
  await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'Asia/Shanghai' })
  const dates = { createdDate: '2026-01-05', targetDate: '2026-03-31T23:10:00.000Z' }
  const { id } = (await call('POST', '/goals', { title: '学游泳', ...dates })).data
  await call('POST', `/goals/${id}/complete`, { completedDate: '2026-02-01T23:10:00.000Z' })
  const pages = await unpack(server, await finish({ types: ['goal'], startDate: '2026-02-02', endDate: '2026-03-03' }))
  expect(pages['目标.md']).toMatch(/学游泳.*截止 2026-04-01/s)
})

test('a photo that becomes private during the export is not in the archive', async () => {
  const { server, call, finish } = await start()
  const form = new FormData()
  form.append('file', new File([drawPicture()], 'sea.png', { type: 'image/png' }))
  const { id } = (await call('POST', '/upload/image', form)).data
  await call('POST', '/diaries', { content: '看海', date: '2026-03-08', imageIds: [id] })
  const { files } = server.world
  const write = files.write.bind(files)
  vi.spyOn(files, 'write').mockImplementationOnce(async (name, bytes) => {
    await write(name, bytes)
    await call('POST', `/privacy/vault/files/${id}/toggle`, { privacy: true })
  })
  const archive = await files.read(await finish({ types: ['diary'] }))
  expect(new TextDecoder('latin1').decode(archive)).not.toContain(id)
})

test('a finished archive is deleted when a photo in it becomes private, even if its diary was deleted before', async () => {
  const { server, call, finish } = await start()
  const form = new FormData()
  form.append('file', new File([drawPicture()], 'sea.png', { type: 'image/png' }))
  const photo = (await call('POST', '/upload/image', form)).data as { id: string }
  const diary = (await call('POST', '/diaries', { date: '2026-03-08', imageIds: [photo.id] })).data as { id: string }
  const [withPhoto, without] = [await finish({ types: ['diary'] }), await finish({ types: ['goal'] })]
  await call('DELETE', `/diaries/${diary.id}`)
  await call('POST', `/privacy/vault/files/${photo.id}/toggle`, { privacy: true })
  expect((await call('GET', `/export/tasks/${withPhoto}/download`)).status).toBe(404)
  expect((await call('GET', `/export/tasks/${without}/download`)).status).toBe(200)
  await vi.waitFor(async () => expect(await server.world.files.size(withPhoto)).toBeUndefined())
})

test('a finished archive is deleted when a page that it mentions becomes private', async () => {
  const { server, call, finish } = await start()
  const user = (await call('GET', '/auth/me')).data as { id: string }
  const page = server.world.records.table('webPages').insert(user.id, { title: '体检安排', html: '' })
  const card = { type: 'webpage', id: page.id, token: page.id, title: page.title }
  addMessage(server.world, user.id, { role: 'assistant', type: 'card', card })
  const taskId = await finish({ types: ['chat'] })
  await call('PATCH', `/pages/${page.id}/privacy`, { privacy: true })
  expect((await call('GET', `/export/tasks/${taskId}/download`)).status).toBe(404)
})

test('an archive is deleted after seven days, and stays in the history', async () => {
  const { server, call, finish } = await start()
  const user = (await call('GET', '/auth/me')).data as { id: string }
  const [old, fresh] = [await finish({ types: ['goal'] }), await finish({ types: ['todo'] })]
  const createdAt = new Date(Date.now() - 8 * 24 * 3600_000).toISOString()
  await call('POST', '/_test/records', { phone: '13800000000', table: 'exports', records: [{ id: old, createdAt }] })
  const before = (await call('GET', '/export/history')).data
  await clearOldArchives(server.world, user.id)
  expect(await server.world.files.names()).toEqual([fresh])
  expect((await call('GET', '/export/history')).data).toEqual(before)
  expect(before).toMatchObject([
    { id: fresh, expired: false },
    { id: old, status: 'completed', expired: true },
  ])
})

test('three exports a day are allowed, not counting those that a restart has interrupted', async () => {
  const { server, call, finish } = await start()
  const user = (await call('GET', '/auth/me')).data as { id: string }
  server.world.records.table('exports').insert(user.id, { types: ['todo'], status: 'processing' })
  for (let count = 0; count < 3; count++) await finish({ types: ['todo'] })
  expect(await call('POST', '/export', { types: ['todo'] })).toMatchObject({ status: 429 })
  expect((await call('GET', '/export/history')).data).toHaveLength(3)
})

test('the page shows plain texts as they were typed, and diaries as the app renders them', async () => {
  const { server, call, finish } = await start()
  const content = '*风大*，<u>江边</u> 2*3*4 [灯](javascript:alert(1)) ![海](file://a/b.png)\n回家'
  await call('POST', '/diaries', { content, date: '2026-03-08' })
  // A text that the Markdown parser can't handle.
  await call('POST', '/diaries', { content: '==a '.repeat(30_000), date: '2026-03-08' })
  await call('POST', '/messages/text', { source: 'daily_note', content: '2*3*4\n# 1 楼' })
  const page = (await unpack(server, await finish({ types: ['diary', 'note'] })))['index.html']
  expect(page).toContain('<em>风大</em>，<u>江边</u> 2*3*4 <a>灯</a> 海<br>\n回家')
  expect(page).toContain('>2*3*4\n# 1 楼</p>')
})
