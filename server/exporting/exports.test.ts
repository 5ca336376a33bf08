import { TextWriter, Uint8ArrayReader, ZipReader, type FileEntry } from '@zip.js/zip.js'
import { drawPicture } from '../assistant/drawPicture.ts'
import { createTestServer } from '../testServer.ts'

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

test('the archive holds the chosen kinds and days with their pictures, and runs nothing that was written', async () => {
  const { server, call, finish } = await start()
  const form = new FormData()
  form.append('file', new File([drawPicture()], 'sea.png', { type: 'image/png' }))
  const { id } = (await call('POST', '/upload/image', form)).data
  await call('POST', '/diaries', { content: '看海<script>alert(1)</script>', date: '2026-03-08', imageIds: [id] })
  await call('POST', '/diaries', { content: '更早的一天', date: '2026-02-01' })
  await call('POST', '/goals', { title: '学西语' })

  const taskId = await finish({ types: ['diary'], startDate: '2026-03-01' })
  const { downloadUrl } = (await call('GET', `/export/tasks/${taskId}/download`)).data
  // A browser downloads without a token.
  const bytes = new Uint8Array(await (await server.fetch(downloadUrl)).arrayBuffer())
  const entries = await new ZipReader(new Uint8ArrayReader(bytes), { useWebWorkers: false }).getEntries()
  expect(entries.map(({ filename }) => filename)).toEqual(['index.html', '日记.md', `files/${id}.png`])
  const page = await (entries[0] as FileEntry).getData(new TextWriter())
  expect(page).toContain('看海&lt;script&gt;')
  expect(page).toContain(`<img src="files/${id}.png"`)
  expect(page).not.toMatch(/更早的一天|学西语|<script/)
  expect((await server.fetch(downloadUrl.replace(/Signature=./, 'Signature=x'))).status).toBe(403)
})

test('a photo that becomes private while it is being packed is not in the archive', async () => {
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

test('three archives a day', async () => {
  const { call, finish } = await start()
  for (let count = 0; count < 3; count++) await finish({ types: ['todo'] })
  expect(await call('POST', '/export', { types: ['todo'] })).toMatchObject({ status: 429 })
  expect((await call('GET', '/export/history')).data).toHaveLength(3)
})
