import { createHash, randomBytes } from 'node:crypto'
import { createCrc64 } from '../../src/vault/cipher/createSums.ts'
import { accountsOf, hashPassword } from '../accounts/accounts.ts'
import { writeDiaryOfDay } from '../diary/diaryOfDay.ts'
import { writeNightDiary } from '../diary/nightDiary.ts'
import { allMediaOf } from '../media.ts'
import { makeNextCover } from '../media/videoCovers.ts'
import { addMessage } from '../messages.ts'
import { createWebPage } from '../resources/webPages.ts'
import { createTestServer } from '../testServer.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

async function start() {
  const server = createTestServer()
  const { user } = await server.signIn()
  accountsOf(server.world).update(server.account(user.id)!, { password: await hashPassword('Password1') })
  /** Signs the same user in on another device, and unlocks the private space there. */
  const device = async () => {
    const { token } = await server.signIn()
    const ask = async (method: string, path: string, body?: object, vaultToken = '') => {
      const headers = { Authorization: `Bearer ${token}`, 'X-Vault-Token': vaultToken }
      const response = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
      return { status: response.status, data: (await response.json()) as Record<string, never> }
    }
    const { data } = await ask('POST', '/privacy/vault/unlock', { accountPassword: 'Password1' })
    const vaultToken = data.token as unknown as string
    const call = (method: string, path: string, body?: object) => ask(method, `/privacy/vault${path}`, body, vaultToken)
    return { ask, call, vaultToken }
  }
  const media = allMediaOf(server.world)
  const upload = async (filename: string) => {
    const { id } = media.insert(user.id, { type: 'file', mimeType: 'text/plain', filename, size: 3 })
    await server.world.files.write(id, new Uint8Array([1, 2, 3]))
    return id
  }
  return { server, user, device, media, upload }
}

type Device = Awaited<ReturnType<Awaited<ReturnType<typeof start>>['device']>>

/** Uploads the encrypted form of a file. The file changes only when the test calls `verify`, which is the last step. */
async function stage(server: ReturnType<typeof createTestServer>, { call }: Device, id: string, name: string) {
  const sealed = randomBytes(64)
  const plainSha256 = createHash('sha256').update(name).digest('hex')
  const { data: started } = await call('POST', `/files/${id}/encrypt/initiate`)
  const { data } = await call('POST', `/files/${id}/encrypt/upload-urls`, { ...started, partNumbers: [1] })
  const [{ url }] = data.urls as unknown as [{ url: string }]
  await server.fetch(url, { method: 'PUT', body: sealed })
  const sum = await createCrc64()
  sum.update(sealed)
  const body = {
    uploadId: started.uploadId,
    parts: [{ partNumber: 1 }],
    plainSha256,
    encFileKey: `key ${name}`,
    encHeader: '{}',
    encMeta: `meta ${name}`,
    expectedCipherSize: sealed.length,
    cipherCrc64: sum.digest(),
  }
  expect((await call('POST', `/files/${id}/encrypt/complete`, body)).status).toBe(200)
  return { sealed, verify: () => call('POST', `/files/${id}/encrypt/verify`, { plainSha256 }) }
}

test('files can be made private with the login alone, but nothing leaves a locked space', async () => {
  const { device, upload, media, user } = await start()
  const { ask, call } = await device()
  const id = await upload('a.txt')
  expect((await ask('POST', `/privacy/vault/files/${id}/toggle`, { privacy: true })).status).toBe(200)
  expect((await ask('GET', `/upload/${id}/url`)).status).toBe(404)
  for (const [method, path] of [
    ['POST', `/files/${id}/toggle`],
    ['GET', `/files/${id}/content`],
    ['GET', '/files'],
    ['POST', `/files/${id}/release/initiate`],
  ] as const)
    expect(
      (await ask(method, `/privacy/vault${path}`, method === 'POST' ? { privacy: false } : undefined)).status,
    ).toBe(403)
  expect(media.find(user.id, id)?.privacy).toBe(true)
  expect((await call('POST', `/files/${id}/toggle`, { privacy: false })).status).toBe(200)
  expect((await ask('GET', `/upload/${id}/url`)).status).toBe(200)
})

test.each([
  ['GET', '/privacy'],
  ['GET', '/:id'],
  ['PATCH', '/:id/rename', { title: '别的' }],
  ['PATCH', '/:id/privacy', { privacy: false }],
  ['PATCH', '/move', { tokens: [], folderId: null, privacy: true }],
  ['DELETE', '/:id'],
])('while the private space is locked, %s %s of its pages is refused', async (method, path, body?: object) => {
  const { server, user, device } = await start()
  const { ask, vaultToken } = await device()
  const { id } = createWebPage(server.world, user.id, { title: '报告', description: '', html: '', privacy: true })
  const there = `/pages${path.replace(':id', id)}`
  expect((await ask(method, there, body)).status).toBe(403)
  expect((await ask(method, there, body, vaultToken)).status).toBe(200)
})

test.each(['toggle', 'adopt'])(
  'an uploaded page becomes private by %s as a web page, and comes back as one',
  async (way) => {
    const { server, user, device, media, upload } = await start()
    const { ask, call } = await device()
    const id = await upload('旅行.html')
    const page = createWebPage(server.world, user.id, {
      title: '旅行',
      description: '',
      html: '<h1>旅行</h1>',
      fileId: id,
    })
    media.update(media.find(user.id, id)!, { webPage: { token: page.id, title: '旅行' } })
    expect((await call('POST', `/files/${id}/${way}`, { privacy: true })).status).toBe(200)
    expect((await ask('GET', '/pages')).data).toEqual([])
    expect((await call('GET', '/status')).data).toMatchObject({ privacyFileCount: 1 })
    expect((await call('POST', `/files/${id}/toggle`, { privacy: false })).status).toBe(200)
    expect((await ask('GET', '/pages')).data).toMatchObject([{ title: '旅行' }])
    expect((await ask('GET', `/upload/${id}/url`)).status).toBe(200)
  },
)

test('when two devices encrypt a file, content, key and description all come from the first that has verified', async () => {
  const { server, user, device, media, upload } = await start()
  const id = await upload('a.txt')
  const [phone, desk] = [await device(), await device()]
  await phone.call('POST', `/files/${id}/adopt`)
  const first = await stage(server, phone, id, 'phone')
  const second = await stage(server, desk, id, 'desk')
  expect((await first.verify()).status).toBe(200)
  expect((await second.verify()).status).toBe(200)
  const { sealed, filename } = media.find(user.id, id)!
  expect([sealed!.encFileKey, sealed!.encMeta, filename]).toEqual(['key phone', 'meta phone', ''])
  expect(Buffer.from((await server.world.files.read(sealed!.object))!)).toEqual(first.sealed)
  expect(await server.world.files.read(id)).toBeUndefined()
  // An encrypted file can't be made public before a device has decrypted it.
  expect((await phone.call('POST', `/files/${id}/toggle`, { privacy: false })).status).toBe(409)
})

test('an abandoned upload is removed, and the file stays', async () => {
  const { server, user, device, upload } = await start()
  const id = await upload('a.txt')
  const phone = await device()
  await phone.call('POST', `/files/${id}/adopt`)
  const { verify } = await stage(server, phone, id, 'phone')
  server.tick(Date.now() + 7_200_000)
  await vi.waitFor(() => expect(server.records('vaultUploads', user.id)).toEqual([]))
  expect((await verify()).status).toBe(409)
  expect(await server.world.files.read(id)).toBeTruthy()
})

test('a file that could not be encrypted keeps its content', async () => {
  const { server, user, device, media, upload } = await start()
  const id = await upload('a.txt')
  const phone = await device()
  await phone.call('POST', `/files/${id}/adopt`)
  const { verify } = await stage(server, phone, id, 'phone')
  // The disk is full after the first of two records was written.
  vi.spyOn(media, 'update').mockImplementationOnce(() => {
    throw new Error('database or disk is full')
  })
  expect((await verify()).status).toBe(500)
  server.tick(Date.now() + 120_000)
  await vi.waitFor(() => expect(server.records('vaultUploads', user.id)).toEqual([]))
  expect(await server.world.files.read(id)).toEqual(new Uint8Array([1, 2, 3]))
})

test('a video that becomes private while its cover is made leaves no picture behind', async () => {
  const { server, user, device, media } = await start()
  const { call } = await device()
  const { files } = server.world
  const video = { type: 'video', mimeType: 'video/mp4', filename: 'a.mp4', size: 3, coverDueAt: 1 }
  const { id } = media.insert(user.id, video)
  const write = vi.spyOn(files, 'write')
  write.mockImplementationOnce(async (name, bytes) => {
    await files.write(name, bytes)
    await call('POST', `/files/${id}/adopt`)
  })
  await makeNextCover(server.world, Date.now())
  expect(media.all(user.id).map((file) => file.id)).toEqual([id])
  expect(await files.read(write.mock.calls[0]![0])).toBeUndefined()
})

test('files and pages whose folder was deleted meanwhile leave the private space to the top of the drive', async () => {
  const { server, user, device, media, upload } = await start()
  const { ask, call, vaultToken } = await device()
  const folderId = (await ask('POST', '/drive/folders', { name: '旅行' })).data.id as unknown as string
  const id = await upload('a.txt')
  media.update(media.find(user.id, id)!, { folderId })
  const page = createWebPage(server.world, user.id, { title: '行程', description: '', html: '', folderId })
  await ask('POST', `/privacy/vault/files/${id}/toggle`, { privacy: true })
  await ask('PATCH', `/pages/${page.id}/privacy`, { privacy: true })
  await ask('DELETE', `/drive/folders/${folderId}`)
  await call('POST', `/files/${id}/toggle`, { privacy: false })
  await ask('PATCH', `/pages/${page.id}/privacy`, { privacy: false }, vaultToken)
  expect((await ask('GET', '/upload/files?folderId=root')).data.files).toMatchObject([{ id }])
  expect((await ask('GET', '/pages?folderId=root')).data).toMatchObject([{ token: page.id }])
})

test('the files of a deleted folder and its subfolders move to the parent folder', async () => {
  const { user, device, media, upload } = await start()
  const { call } = await device()
  const make = async (name: string, parentId: string | null) =>
    (await call('POST', '/folders', { name, parentId })).data.id as unknown as string
  const top = await make('密文一', null)
  const middle = await make('密文二', top)
  const inner = await make('密文三', middle)
  for (const folderId of [middle, inner]) {
    const id = await upload(folderId)
    await call('POST', `/files/${id}/adopt`)
    await call('PATCH', '/files/move', { fileIds: [id], folderId })
  }
  expect((await call('DELETE', `/folders/${middle}`)).data).toEqual({ movedFiles: 2 })
  expect(media.all(user.id).map(({ vaultFolderId }) => vaultFolderId)).toEqual([top, top])
})

test('the chat shows no title of a private page, not even an old one, until the page is public again', async () => {
  const { server, user, device } = await start()
  const { ask, vaultToken } = await device()
  const words = { title: '体检报告', description: '血压偏高' }
  const { id } = createWebPage(server.world, user.id, { ...words, html: '<h1>报告</h1>' })
  const card = { type: 'webpage', id, token: id, ...words }
  addMessage(server.world, user.id, { role: 'assistant', card })
  await ask('PATCH', `/pages/${id}/rename`, { title: '春天的报告' })
  const cardNow = () => server.records<{ card: typeof card }>('messages', user.id)[0]!.card
  await ask('PATCH', `/pages/${id}/privacy`, { privacy: true })
  expect(cardNow()).toEqual({ ...card, title: '', description: '', deleted: false })
  await ask('PATCH', `/pages/${id}/privacy`, { privacy: false }, vaultToken)
  expect(cardNow()).toEqual({ ...card, title: '春天的报告', deleted: false })
})

test('a file in a message has no name while it is private, not even an old one, and keeps its last name when it is deleted', async () => {
  const { server, user, device, upload } = await start()
  const { ask, call } = await device()
  const id = await upload('文件.txt')
  addMessage(server.world, user.id, { references: [{ fileId: id, filename: '离婚协议.txt' }] })
  const nameNow = async () => {
    const { data } = await ask('GET', '/ai/chat-history')
    return (data.messages as unknown as [{ references: [{ filename: string }] }])[0].references[0].filename
  }
  await call('POST', `/files/${id}/toggle`, { privacy: true })
  expect(await nameNow()).toBe('')
  await call('POST', `/files/${id}/toggle`, { privacy: false })
  expect(await nameNow()).toBe('文件.txt')
  await ask('PATCH', `/upload/${id}/rename`, { filename: '合同.txt' })
  await ask('DELETE', `/upload/${id}`)
  await ask('DELETE', `/upload/${id}/permanent`)
  expect(await nameNow()).toBe('合同.txt')
})

test('a finished export is deleted when a page in it becomes private', async () => {
  const { server, user, device, media, upload } = await start()
  const { ask } = await device()
  const fileId = await upload('旅行.html')
  const page = { title: '旅行', description: '', html: '<h1>旅行</h1>', fileId }
  const { id } = createWebPage(server.world, user.id, page)
  media.update(media.find(user.id, fileId)!, { webPage: { token: id, title: '旅行' } })
  addMessage(server.world, user.id, { type: 'file', fileFileId: fileId })
  const { data } = await ask('POST', '/export', { types: ['chat'] })
  const status = async () => (await ask('GET', `/export/tasks/${String(data.taskId)}`)).data.status
  await vi.waitFor(async () => expect(await status()).toBe('completed'))
  await ask('PATCH', `/pages/${id}/privacy`, { privacy: true })
  expect(await status()).toBe('deleted')
})

test.each(['one by one', 'with the whole space'])('text beside private files is deleted with them, %s', async (way) => {
  const { server, user, device, media, upload } = await start()
  const { ask, call, vaultToken } = await device()
  const [letter, report] = [await upload('信.txt'), await upload('体检.html')]
  const page = createWebPage(server.world, user.id, { title: '体检', description: '', html: '', fileId: report })
  media.update(media.find(user.id, report)!, { webPage: { token: page.id, title: '体检' } })
  for (const fileFileId of [letter, report])
    addMessage(server.world, user.id, { type: 'file', fileFileId, content: '别外传' })
  await call('POST', `/files/${letter}/toggle`, { privacy: true })
  await ask('PATCH', `/pages/${page.id}/privacy`, { privacy: true })
  expect((await call('GET', '/files')).data.files).toMatchObject([{ id: letter, hasWords: true }])
  expect((await call('GET', '/status')).data.hasWords).toBe(true)
  if (way === 'one by one') {
    expect((await call('DELETE', `/files/${letter}`)).data.deletedMessageIds).toHaveLength(1)
    await ask('DELETE', `/pages/${page.id}`, undefined, vaultToken)
  } else await call('POST', '/disable/purge', { confirm: 'DELETE_ALL_PRIVATE_FILES' })
  expect(server.records('messages', user.id)).toEqual([])
})

test.each([
  ['at night', (user: string, day: string, world: World) => writeNightDiary(world, user, day)],
  ['by the user', (user: string, day: string, world: World) => writeDiaryOfDay(world, user, day)],
])(
  'a diary that was generated %s does not contain the text beside a photo while the photo is private',
  async (_, write) => {
    const { server, user, device, upload } = await start()
    const { ask, call } = await device()
    const id = await upload('a.png')
    const day = userClock(server.world, user.id).day()
    addMessage(server.world, user.id, { source: 'daily_note', type: 'image', content: '和她见面', imageFileId: id })
    addMessage(server.world, user.id, { source: 'daily_note', content: '买了花' })
    await new Promise((done) => setTimeout(done, 2))
    const diary = write(user.id, day, server.world)
    const text = async () => {
      const { data } = await ask('GET', '/diaries')
      return (data.data as unknown as [{ content: string }])[0].content.replaceAll('。', '')
    }
    expect(await text()).toBe('和她见面\n\n买了花')
    await call('POST', `/files/${id}/toggle`, { privacy: true })
    expect(await text()).toBe('买了花')
    await call('POST', `/files/${id}/toggle`, { privacy: false })
    expect(await text()).toBe('和她见面\n\n买了花')

    // Text that the user has edited is the user's own.
    await ask('PUT', `/diaries/${diary!.id}`, { content: '和她散步' })
    for (const privacy of [true, false]) await call('POST', `/files/${id}/toggle`, { privacy })
    expect(await text()).toBe('和她散步')
  },
)

test('other devices load a message and a diary again when a file in them becomes private or public', async () => {
  const { server, user, device, media, upload } = await start()
  const { ask, call } = await device()
  const id = await upload('录音.webm')
  media.update(media.find(user.id, id)!, { type: 'audio' })
  addMessage(server.world, user.id, { type: 'voice', audioFileId: id, content: '我下周要手术' })
  await ask('POST', '/diaries', { content: '今天', date: '2026-05-01', imageIds: [id] })
  const diary = () => server.records<{ updatedAt: string }>('diaries', user.id)[0]!
  let { nextSince } = (await ask('GET', '/messages/since')).data
  for (const privacy of [true, false]) {
    const { updatedAt } = diary()
    await call('POST', `/files/${id}/toggle`, { privacy })
    const news = (await ask('GET', `/messages/since?since=${String(nextSince)}`)).data
    expect(news.messages).toMatchObject([{ hasVoice: true, ...(privacy && { privacyLocked: true }) }])
    expect(diary().updatedAt).not.toBe(updatedAt)
    nextSince = news.nextSince
  }
})
