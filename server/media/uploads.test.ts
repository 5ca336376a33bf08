import { closeSync, mkdtempSync, openSync, rmSync, writeSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Turn } from '../assistant/ReplyWriter.ts'
import { fillDrive } from '../drive/fillDrive.ts'
import { createWebPage } from '../resources/webPages.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import { createDiskFiles } from '../storage/FileStore.ts'
import { createTestServer } from '../testServer.ts'

const bytes = new Uint8Array(6000).map((_, index) => index % 251)

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const headers = { Authorization: `Bearer ${token}` }
  const post = async (path: string, body: FormData | object) => {
    const isForm = body instanceof FormData
    const response = await server.fetch(`/api/upload/${path}`, {
      method: 'POST',
      headers,
      body: isForm ? body : JSON.stringify(body),
    })
    return { status: response.status, data: await response.json() }
  }
  const read = async (url: string, range?: string) => {
    const response = await server.fetch(url, { headers: range ? { Range: range } : {} })
    return { status: response.status, bytes: new Uint8Array(await response.arrayBuffer()) }
  }
  return { server, post, read }
}
const formOf = (fields: Record<string, string | Blob>) => {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return form
}
const file = { type: 'file', filename: 'a.bin', mimeType: 'application/x-test', size: bytes.length }

test('an upload in parts is joined by part number, whatever the order of the list', async () => {
  const { post, read } = await start()
  const { uploadId, key } = (await post('multipart/initiate', file)).data
  const parts = []
  for (const partNumber of [2, 1]) {
    const chunk = new Blob([bytes.slice((partNumber - 1) * 3000, partNumber * 3000)])
    const form = formOf({ key, uploadId, partNumber: String(partNumber), chunk })
    parts.push({ partNumber, etag: (await post('multipart/part', form)).data.etag })
  }
  const { data } = await post('multipart/complete', { ...file, key, uploadId, parts })
  expect((await read(data.url)).bytes).toEqual(bytes)
})

test('the parts of an abandoned upload are deleted, those of a slow one stay', async () => {
  const { server, post } = await start()
  const { uploadId } = (await post('multipart/initiate', file)).data
  await post('multipart/part', formOf({ uploadId, partNumber: '1', chunk: new Blob([bytes]) }))
  server.tick(Date.now() + 20 * 3600_000)
  expect(await server.world.files.names()).toHaveLength(1)
  server.tick(Date.now() + 25 * 3600_000)
  await vi.waitFor(async () => expect(await server.world.files.names()).toEqual([]))
})

test('a direct upload goes to a signed URL that allows nothing else', async () => {
  const { server, post, read } = await start()
  const { url, key } = (await post('direct/initiate', file)).data
  expect((await read(url)).status).toBe(403)
  expect((await post('direct/complete', { ...file, key })).status).toBe(404)
  expect((await server.fetch(url, { method: 'PUT', body: bytes })).ok).toBe(true)
  const { data } = await post('direct/complete', { ...file, key })
  expect(new URL(data.url).pathname).toBe(`/${data.key}`)
  expect((await server.fetch(data.url, { method: 'PUT', body: 'x' })).status).toBe(403)
})

test('a song has the title and artist of its tags, also in an old Chinese encoding', async () => {
  const { post } = await start()
  /** One field of an ID3 tag. The first byte of the text names its encoding. */
  const fieldOf = (name: string, ...text: number[]) => [...Buffer.from(name), 0, 0, 0, text.length, 0, 0, ...text]
  const fields = [
    ...fieldOf('TIT2', 1, 0xff, 0xfe, ...Buffer.from('晴天', 'utf16le')),
    ...fieldOf('TPE1', 0, 0xd6, 0xdc, 0xbd, 0xdc, 0xc2, 0xd7),
  ]
  const beginOfSound = [0xff, 0xfb, 0x90, 0]
  const song = [...Buffer.from('ID3'), 3, 0, 0, 0, 0, 0, fields.length, ...fields, ...beginOfSound]
  const upload = async (content: number[]) =>
    post('audio', formOf({ file: new File([new Uint8Array(content)], 'a.mp3', { type: 'audio/mpeg' }) }))
  expect((await upload(song)).data).toMatchObject({ title: '晴天', artist: '周杰伦' })
  expect((await upload(song.slice(0, 30))).status).toBe(201)
})

test('signed URLs support ranges, and expire', async () => {
  const { post, read } = await start()
  const { data } = await post('image', formOf({ file: new File([drawPicture()], 'sea.png', { type: 'image/png' }) }))
  expect(data).toMatchObject({ width: 480, height: 320, filename: 'sea.png' })
  const part = await read(data.url, 'bytes=1-3')
  expect([part.status, new TextDecoder().decode(part.bytes)]).toEqual([206, 'PNG'])
  expect((await read(data.url, 'bytes=9999999-')).status).toBe(416)
  expect((await read(data.url.replace(/Expires=\d+/, 'Expires=9999999999'))).status).toBe(403)
  vi.useFakeTimers({ now: Date.now() + 32 * 24 * 3600_000 })
  expect((await read(data.url)).status).toBe(403)
  vi.useRealTimers()
})

test('a video that is too large for memory can be read in parts, and its full size is reported', async () => {
  const { server, post, read } = await start()
  const { data } = await post('video', formOf({ file: new File(['x'], 'a.mp4', { type: 'video/mp4' }) }))
  const folder = mkdtempSync(join(tmpdir(), 'lanxiji-test-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  server.world.files = createDiskFiles(folder)
  const size = 3 * 1024 ** 3
  // A sparse file, which takes no room on the disk.
  const film = openSync(join(folder, data.id), 'w')
  writeSync(film, 'end', size - 3)
  closeSync(film)
  const part = await read(data.url, `bytes=${size - 4}-`)
  expect([part.status, ...part.bytes]).toEqual([206, 0, 101, 110, 100])
  const whole = await server.fetch(data.url)
  expect([whole.status, whole.headers.get('Content-Length')]).toEqual([200, String(size)])
  await whole.body!.cancel()
  rmSync(join(folder, data.id))
  expect((await read(data.url)).status).toBe(404)
})

test('the pictures of a web page load for everybody who may read it, but never by their unsigned key', async () => {
  const { server, post, read } = await start()
  const picture = (await post('image', formOf({ file: new File([drawPicture()], 'sea.png', { type: 'image/png' }) })))
    .data
  const document = (await post('file', formOf({ file: new File(['x'], 'a.txt', { type: 'text/plain' }) }))).data
  const keys = [picture.key, document.key, 'unknown']
  const html = keys.map((key) => `<img src="oss://${key}">`).join('')
  const statusesFor = async (phone: string) => {
    const { token, user } = await server.signIn(phone)
    const { id } = createWebPage(server.world, user.id, { title: '行程', description: '', html })
    const answer = await server.fetch(`/api/pages/${id}`, { headers: { Authorization: `Bearer ${token}` } })
    const shown = [...(await answer.json()).html.matchAll(/oss:\/\/([^"]+)/g)].map(([, key]) => key as string)
    return Promise.all(shown.map(async (key) => (await read(`/api/api/oss/image?key=${key}`)).status))
  }
  expect(await statusesFor('13800000000')).toEqual([200, 404, 404])
  const [page] = server.world.records.table('webPages').ofAllUsers()
  const { token } = await server.signIn('13800000000')
  const ask = (method: string) =>
    server.fetch(`/api/pages/${page!.id}`, { method, headers: { Authorization: `Bearer ${token}` } })
  const [, key] = /oss:\/\/([^"]+)/.exec((await (await ask('GET')).json()).html)!
  await ask('DELETE')
  expect((await read(`/api/api/oss/image?key=${key}`)).status).toBe(404)
  // Another user who puts the same keys into a page doesn't get the files.
  expect(await statusesFor('13900000000')).toEqual([404, 404, 404])
})

test('a deleted folder takes its web pages along, and restored items are at the top level', async () => {
  const { server, post } = await start()
  const { token, user } = await server.signIn()
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return answer.json()
  }
  const { id: folderId } = await ask('POST', '/drive/folders', { name: '旅行' })
  const { data } = await post('image', formOf({ file: new File([drawPicture()], 'sea.png'), folderId }))
  const page = createWebPage(server.world, user.id, { title: '行程', description: '', html: '', folderId })
  expect(await ask('DELETE', `/drive/folders/${folderId}`)).toEqual({ removedFiles: 2 })
  expect(await ask('GET', '/pages')).toEqual([])
  await ask('POST', `/upload/${data.id}/restore`)
  await ask('POST', `/pages/${page.id}/restore`)
  expect(await ask('GET', '/images?folderId=root')).toMatchObject({ images: [{ id: data.id }] })
  expect(await ask('GET', '/pages?folderId=root')).toMatchObject([{ token: page.id }])
})

test('videos get their covers one after the other, and an unreadable one is not waited for', async () => {
  const { server } = await start()
  const { token, user } = await server.signIn()
  await fillDrive({ world: server.world, turn: { userId: user.id } as Turn, wait: async () => {} }, 4)
  const list = async () => {
    const answer = await server.fetch('/api/upload/videos', { headers: { Authorization: `Bearer ${token}` } })
    const { videos, thumbnailBackfill } = await answer.json()
    return {
      covers: videos.filter((video: { thumbnailUrl: string }) => video.thumbnailUrl).length,
      ...thumbnailBackfill,
    }
  }
  expect(await list()).toMatchObject({ covers: 0, running: 1 })
  for (let second = 1; (await list()).pending > 0 && second < 200; second += 1) {
    server.tick(Date.now() + 11_000)
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  const { covers, pending } = await list()
  expect(pending).toBe(0)
  expect(covers).toBeGreaterThanOrEqual(3)
})

test('an uploaded HTML file is listed with the web pages of its folder, and stays a file in the chat', async () => {
  const { server, post, read } = await start()
  const { token } = await server.signIn()
  const ask = async (path: string, method = 'GET', body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    return (await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })).json()
  }
  const { id: folderId } = await ask('/drive/folders', 'POST', { name: '旅行' })
  const page = new File(['<h1>海</h1>'], '行程.html', { type: 'text/html' })
  const { data } = await post('file', formOf({ file: page, folderId }))
  expect(data.webPage.title).toBe('行程')
  expect(await ask(`/pages?folderId=${folderId}`)).toMatchObject([{ token: data.webPage.token }])
  expect(await ask(`/pages/${data.webPage.token}`)).toMatchObject({ html: '<h1>海</h1>', isUploaded: true })
  expect(await ask('/upload/files')).toMatchObject({ files: [], total: 0 })
  expect(await ask('/drive/folders')).toMatchObject({ folders: [{ fileCount: 1 }] })
  expect((await read(data.url)).status).toBe(200)

  const message = await ask('/messages/file', 'POST', { fileFileId: data.id, content: '行程.html' })
  await ask(`/pages/${data.webPage.token}/rename`, 'PATCH', { title: '春假' })
  const renamed = { content: '春假.html', fileFile: { filename: '春假.html' } }
  expect(await ask(`/messages/${message.id}`)).toMatchObject(renamed)

  // The folder was deleted meanwhile. A page or file that is moved there must not be lost.
  const move = { tokens: [data.webPage.token], folderId: 'gone' }
  expect(await ask('/pages/move', 'PATCH', move)).toMatchObject({ error: expect.anything() })
  expect(await ask(`/pages?folderId=${folderId}`)).toHaveLength(1)
  const late = await post('file', formOf({ file: new File(['1'], 'a.txt'), folderId: 'gone' }))
  expect(late.data.folderId).toBeNull()

  const size = 21 * 1024 * 1024
  const { key } = (await post('direct/initiate', {})).data
  await server.world.files.write(key.split('/').pop(), new Uint8Array(size))
  const large = await post('direct/complete', { key, type: 'file', filename: 'a.html', size })
  expect(large).toMatchObject({ status: 201, data: { filename: 'a.html' } })
  expect(large.data).not.toHaveProperty('webPage')
})
