import { drawPicture } from '../scenes/drawPicture.ts'
import { createTestServer } from '../testServer.ts'
import { deleteExpiredRecords } from './deleteExpiredRecords.ts'

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object | FormData) => {
    const headers = { Authorization: `Bearer ${token}` }
    const sent = body instanceof FormData || !body ? body : JSON.stringify(body)
    const response = await server.fetch(`/api${path}`, { method, headers, body: sent })
    return { status: response.status, data: await response.json() }
  }
  const upload = async (folderId = '') => {
    const form = new FormData()
    form.append('folderId', folderId)
    form.append('file', new File([drawPicture()], 'sea.png', { type: 'image/png' }))
    return (await call('POST', '/upload/image', form)).data.id as string
  }
  return { server, user, call, upload }
}
type Start = Awaited<ReturnType<typeof start>>

const COURSE = { title: '拉伸', steps: [{ title: '前屈', type: 'time', durationSeconds: 10 }] }

test.each<[string, (use: Start) => Promise<string>, string]>([
  [
    'diary',
    async ({ call }) => (await call('POST', '/diaries', { content: '海', date: '2026-03-08' })).data.id,
    '/diaries',
  ],
  ['goal', async ({ call }) => (await call('POST', '/goals', { title: '学西语' })).data.id, '/goals'],
  ['file', ({ upload }) => upload(), '/upload'],
  ['course', async ({ call }) => (await call('POST', '/workout/plans', COURSE)).data.id, '/workout/plans'],
])('a %s that another device has restored cannot be destroyed from an outdated list', async (_, create, path) => {
  const use = await start()
  const id = await create(use)
  await use.call('DELETE', `${path}/${id}`)
  await use.call('POST', `${path}/${id}/restore`)
  expect(await use.call('DELETE', `${path}/${id}/permanent`)).toMatchObject({
    status: 409,
    data: { error: { message: '已从回收站恢复，没有删除' } },
  })
  await use.call('DELETE', `${path}/${id}`)
  expect((await use.call('DELETE', `${path}/${id}/permanent`)).status).toBe(200)
})

test('a diary shows a related goal unless that is in the trash', async () => {
  const { call } = await start()
  const { id } = (await call('POST', '/goals', { title: '学西语' })).data
  const diary = (await call('POST', '/diaries', { content: '海', relatedGoalIds: [id] })).data
  const goals = async () => (await call('GET', `/diaries/${diary.id}`)).data.relatedGoals
  await call('DELETE', `/goals/${id}`)
  expect(await goals()).toEqual([])
  await call('POST', `/goals/${id}/restore`)
  expect(await goals()).toMatchObject([{ id }])
})

test('a file whose folder was deleted meanwhile is restored to the top of the drive', async () => {
  const { call, upload } = await start()
  const folder = (await call('POST', '/drive/folders', { name: '旅行' })).data.id as string
  const id = await upload()
  await call('PATCH', '/drive/files/move', { fileIds: [id], folderId: folder })
  await call('DELETE', `/upload/${id}`)
  await call('DELETE', `/drive/folders/${folder}`)
  await call('POST', `/upload/${id}/restore`)
  expect((await call('GET', '/upload/images?folderId=root')).data.images).toMatchObject([{ id }])
})

test('open chats load the card of a folder again when a file is added, deleted or restored', async () => {
  const { call, upload } = await start()
  const folderId = (await call('POST', '/drive/folders', { name: '旅行' })).data.id as string
  const { card, updatedAt } = (await call('POST', '/messages/directory', { source: 'chat', folderId })).data
  expect(card).toMatchObject({ name: '旅行', fileCount: 0 })
  let since = updatedAt as string
  const expectCount = async (fileCount: number) => {
    const { messages, nextSince } = (await call('GET', `/ai/chat-history/since?since=${since}`)).data
    expect(messages).toMatchObject([{ card: { fileCount } }])
    since = nextSince
  }
  const id = await upload(folderId)
  await expectCount(1)
  await call('DELETE', `/upload/${id}`)
  await expectCount(0)
  await call('POST', `/upload/${id}/restore`)
  await expectCount(1)
})

test('open chats load messages again that contain, mention or quote a renamed picture', async () => {
  const { call, upload } = await start()
  const fileId = await upload()
  const send = async (type: string, fields: object) =>
    (await call('POST', `/messages/${type}`, { source: 'chat', content: '看', ...fields })).data
  const picture = await send('image', { imageFileId: fileId })
  const mention = await send('text', { references: [{ fileId }] })
  const quote = await send('text', { quotedMessageId: picture.id })
  const other = await send('text', {})
  await call('PATCH', `/upload/${fileId}/rename`, { filename: 'tide.png' })
  const { messages } = (await call('GET', `/ai/chat-history/since?since=${other.updatedAt}`)).data
  expect(messages).toMatchObject([
    { id: picture.id, imageFile: { filename: 'tide.png' } },
    { id: mention.id, references: [{ filename: 'tide.png' }] },
    { id: quote.id, quotedMessage: { imageFile: { filename: 'tide.png' } } },
  ])
})

test('open chats load a message again when the message that it quotes is corrected or deleted', async () => {
  const { call } = await start()
  const send = async (fields: object) => (await call('POST', '/messages/text', { source: 'chat', ...fields })).data
  const { id } = await send({ content: '游了五百米' })
  const { updatedAt } = await send({ content: '有点累', quotedMessageId: id })
  // Otherwise the correction could have the same time as `updatedAt`.
  await new Promise((done) => setTimeout(done, 2))
  const quoted = async () => {
    const { messages } = (await call('GET', `/ai/chat-history/since?since=${updatedAt}`)).data
    return messages.at(-1).quotedMessage
  }
  await call('PATCH', `/messages/${id}/content`, { content: '游了六百米' })
  expect(await quoted()).toMatchObject({ content: '游了六百米' })
  await call('DELETE', `/ai/messages/${id}`)
  expect(await quoted()).toBeNull()
})

test('a picture that is destroyed in the trash takes along the messages that showed nothing else', async () => {
  const { call, upload } = await start()
  const id = await upload()
  const message = (await call('POST', '/notes', { hasImage: true, imageFileId: id, content: 'sea.png' })).data
  // A file name doesn't count as a text, even if the file has another name now.
  await call('PATCH', `/upload/${id}/rename`, { filename: 'tide.png' })
  expect((await call('GET', `/messages/${message.id}`)).data.content).toBe('tide.png')
  await call('DELETE', `/upload/${id}`)
  // Until the file is destroyed, it can be opened from the message.
  expect((await call('GET', `/upload/${id}/url`)).status).toBe(200)
  expect((await call('DELETE', `/upload/${id}/permanent`)).data).toMatchObject({ deletedMessageIds: [message.id] })
})

test.each([
  ['帮我记住钥匙在抽屉里', { type: 'text', content: '帮我记住钥匙在抽屉里' }],
  ['未识别到语音内容', { error: expect.anything() }],
])(
  'a message outlives its destroyed recording with the transcript, but not with a placeholder: %s',
  async (voiceText, left) => {
    const { call, upload } = await start()
    const audioFileId = await upload()
    const { id } = (await call('POST', '/messages/voice', { source: 'chat', audioFileId })).data
    await call('PATCH', `/messages/${id}/voice-text`, { voiceText })
    await call('DELETE', `/upload/${audioFileId}`)
    await call('DELETE', '/upload/trash/empty')
    expect((await call('GET', `/messages/${id}`)).data).toMatchObject(left)
  },
)

test('a permanent deletion also works for files in the trash, and is refused for private ones', async () => {
  const { call, upload } = await start()
  const [trashed, hidden] = [await upload(), await upload()]
  await call('DELETE', `/upload/${trashed}`)
  await call('POST', `/privacy/vault/files/${hidden}/toggle`, { privacy: true })
  expect((await call('DELETE', `/upload/${trashed}?hard=true`)).status).toBe(200)
  expect((await call('GET', '/upload/trash')).data).toEqual([])
  expect((await call('DELETE', `/upload/${hidden}?hard=true`)).status).toBe(409)
})

test('a live photo is one file: it is listed once, and its video goes into the trash and back with it', async () => {
  const { call } = await start()
  const picture = new File([drawPicture()], 'sea.png', { type: 'image/png' })
  const form = new FormData()
  form.append('image', picture)
  form.append('video', new File(['x'], 'sea.mov', { type: 'video/quicktime' }))
  const { image, video } = (await call('POST', '/upload/live-photo', form)).data as unknown as Record<
    'image' | 'video',
    { id: string }
  >
  const folderId = (await call('POST', '/drive/folders', { name: '旅行' })).data.id as string
  await call('PATCH', '/drive/files/move', { fileIds: [image.id, 'gone'], folderId })
  expect((await call('GET', '/upload/videos')).data).toMatchObject({ videos: [], total: 0 })
  expect((await call('GET', '/drive/folders')).data.folders).toMatchObject([{ fileCount: 1 }])
  expect((await call('DELETE', `/drive/folders/${folderId}`)).data).toEqual({ removedFiles: 1 })
  expect((await call('GET', '/upload/trash')).data).toMatchObject([{ id: image.id, category: 'image' }])
  await call('POST', `/upload/${image.id}/restore`)
  expect((await call('GET', `/upload/videos/${video.id}`)).status).toBe(200)
  await call('DELETE', `/upload/${image.id}`)
  expect((await call('DELETE', '/upload/trash/empty')).data).toMatchObject({ count: 1 })
  expect((await call('GET', `/upload/${video.id}/url`)).status).toBe(404)
})

test('a photo survives the trash as long as a diary shows it', async () => {
  const { call, upload } = await start()
  const [emptied, old] = [await upload(), await upload()]
  const diary = (await call('POST', '/diaries', { content: '海', date: '2026-03-08', imageIds: [emptied, old] })).data
  await call('DELETE', `/upload/${emptied}`)
  expect((await call('GET', '/upload/trash')).data).toMatchObject([{ id: emptied, isInDiary: true }])
  await call('DELETE', '/upload/trash/empty')
  await call('DELETE', `/upload/${old}`)
  const deletedAt = new Date(Date.now() - 31 * 24 * 3600_000).toISOString()
  await call('POST', '/_test/records', { phone: '13800000000', table: 'media', records: [{ id: old, deletedAt }] })
  const isThere = async (id: string) => (await call('GET', `/diaries/${diary.id}`)).data.images.some(isIt(id))
  const isIt = (id: string) => (image: { id: string }) => image.id === id
  expect((await call('GET', '/upload/trash')).data).toEqual([])
  expect([await isThere(emptied), await isThere(old)]).toEqual([true, true])

  // The photos of a diary must stay while the diary is in the trash, because it may be restored.
  await call('DELETE', `/diaries/${diary.id}`)
  await call('GET', '/upload/trash')
  await call('POST', `/diaries/${diary.id}/restore`)
  expect([await isThere(emptied), await isThere(old)]).toEqual([true, true])
  await call('PUT', `/diaries/${diary.id}`, { imageIds: [old] })
  await call('GET', '/upload/trash')
  expect((await call('DELETE', `/upload/${emptied}/permanent`)).status).toBe(404)
  expect(await isThere(old)).toBe(true)
})

test('an icon survives the trash as long as a theme uses it', async () => {
  const { server, user, call, upload } = await start()
  const picture = await upload()
  const { id } = (await call('POST', '/users/me/themes', { name: '海', spec: { icons: { home: picture } } })).data
  await call('DELETE', `/upload/${picture}`)
  await call('DELETE', '/upload/trash/empty')
  const left = async () => {
    await deleteExpiredRecords(server.world, user.id)
    return server.records('media', user.id).length
  }
  expect(await left()).toBe(1)
  await call('DELETE', `/users/me/themes/${id}`)
  expect(await left()).toBe(0)
})

test('all kinds are destroyed after 30 days even if nobody opens the trash, and failures are retried', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T04:00:00Z') })
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks())
  const { server, user, call, upload } = await start()
  const form = new FormData()
  form.append('file', new File(['<p>海</p>'], '海.html', { type: 'text/html' }))
  const { id: html, webPage } = (await call('POST', '/upload/file', form)).data
  const [photo, other, late] = [await upload(), await upload(), await upload()]
  const paths = [
    `/pages/${webPage.token}`,
    `/diaries/${(await call('POST', '/diaries', { content: '海' })).data.id}`,
    `/goals/${(await call('POST', '/goals', { title: '学西语' })).data.id}`,
    `/workout/plans/${(await call('POST', '/workout/plans', COURSE)).data.id}`,
    `/upload/${photo}`,
    `/upload/${other}`,
  ]
  for (const path of paths) expect((await call('DELETE', path)).status).toBe(200)
  vi.setSystemTime(new Date('2026-03-03T04:00:00Z'))
  await call('DELETE', `/upload/${late}`)
  vi.setSystemTime(new Date('2026-04-01T04:00:00Z'))

  const { files } = server.world
  const held = () =>
    ['webPages', 'diaries', 'goals', 'workoutPlans', 'media'].map((table) => server.records(table, user.id).length)
  const remove = files.remove.bind(files)
  const busy = new Set([html, photo])
  vi.spyOn(files, 'remove').mockImplementation(async (name) => {
    if (busy.delete(name)) throw new Error('EBUSY')
    await remove(name)
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await deleteExpiredRecords(server.world, user.id)
  expect(held()).toEqual([1, 0, 0, 0, 3])
  await deleteExpiredRecords(server.world, user.id)
  expect(held()).toEqual([0, 0, 0, 0, 1])
  expect(await files.names()).toEqual([late])
})
