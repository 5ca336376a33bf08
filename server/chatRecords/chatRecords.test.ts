import { BlobWriter, TextReader, Uint8ArrayReader, ZipWriter } from '@zip.js/zip.js'
import { createTestServer } from '../testServer.ts'

const server = createTestServer()
const { token, user } = await server.signIn()

async function ask<T>(path: string, body?: object, as = token): Promise<T> {
  const init = body && { method: 'POST', body: JSON.stringify(body) }
  const answer = await server.fetch(`/api/wechat-records${path}`, {
    ...init,
    headers: { Authorization: `Bearer ${as}` },
  })
  return (await answer.json()) as T
}

async function upload(files: Record<string, string | Uint8Array<ArrayBuffer>>): Promise<string> {
  const zip = new ZipWriter(new BlobWriter())
  for (const [name, content] of Object.entries(files))
    await zip.add(name, typeof content === 'string' ? new TextReader(content) : new Uint8ArrayReader(content))
  const form = new FormData()
  form.set('file', new File([await zip.close()], '聊天记录.zip'))
  const headers = { Authorization: `Bearer ${token}` }
  const answer = await server.fetch('/api/upload/file', { method: 'POST', headers, body: form })
  return ((await answer.json()) as { id: string }).id
}

interface Shown {
  id: string
  status: string
  error: string | null
  messageCount: number
  truncated: boolean
}

async function importFile(fileId: string): Promise<Shown> {
  const { id } = await ask<Shown>('/import', { fileIds: [fileId] })
  server.tick()
  return vi.waitFor(async () => {
    const record = await ask<Shown>(`/${id}`)
    expect(['ready', 'failed']).toContain(record.status)
    return record
  })
}

const say = (text: string, at: number) => `·小林\n2024年3月5日 09:${String(at % 60).padStart(2, '0')}\n${text}\n`

test('messages are numbered, paged and searchable, and media are extracted unless they are too large', async () => {
  const lines = Array.from({ length: 100 }, (_, at) => say(`第${at + 1}条`, at))
  const media = say('[图片] a.png\n[视频] 大.mp4\n[图片] 没有.png\n[图片] 相册/a.png', 59)
  const fileId = await upload({
    '聊天记录.txt': lines.join('') + media,
    'a.png': new Uint8Array(9),
    '大.mp4': new Uint8Array(11 * 1024 * 1024),
  })
  const record = await importFile(fileId)
  expect(record).toMatchObject({ status: 'ready', messageCount: 101, truncated: false })
  expect(await importFile(fileId)).toEqual(record)

  interface Page {
    items: { seq: number; media: { error?: string; url?: string; fileId?: string }[] }[]
    nextCursor: number
  }
  const newest = await ask<Page>(`/${record.id}/messages?limit=40`)
  expect(newest.items.map(({ seq }) => seq)).toEqual(Array.from({ length: 40 }, (_, at) => at + 62))
  const [picture, video, missing, again] = newest.items.at(-1)!.media
  expect((await server.fetch(picture!.url!)).status).toBe(200)
  expect(video).toMatchObject({ error: 'oversize' })
  expect(missing).not.toHaveProperty('fileId')
  expect(again!.fileId).toBe(picture!.fileId)
  const older = await ask<Page>(`/${record.id}/messages?direction=older&cursor=${newest.nextCursor}`)
  expect(older.items.at(-1)!.seq).toBe(61)
  expect(await ask(`/${record.id}/search?q=第9条`)).toMatchObject({ items: [{ seq: 9, snippet: '第9条' }] })
  const found = { items: [{ id: record.id }], nextCursor: null }
  expect(await ask('?q=第77条')).toMatchObject(found)
  const changeFile = (method: string, path: string) =>
    server.fetch(`/api/upload/${fileId}${path}`, { method, headers: { Authorization: `Bearer ${token}` } })
  await changeFile('DELETE', '')
  expect(await ask('?q=第77条')).toMatchObject({ items: [] })
  await changeFile('POST', '/restore')
  expect(await ask('?q=第77条')).toMatchObject(found)
  expect(await ask(`/summaries?fileIds=x,${fileId}`)).toMatchObject({ items: [{ fileId, messageCount: 101 }] })

  const images = await server.fetch('/api/upload/files', { headers: { Authorization: `Bearer ${token}` } })
  expect(((await images.json()) as { files: object[] }).files).toHaveLength(1)
  const { token: other } = await server.signIn('13900000000')
  expect(await ask(`/${record.id}`, undefined, other)).toHaveProperty('error')
  server.world.records.table('media').update(server.records<never>('media', user.id)[0]!, { privacy: true })
  expect(await ask(`/${record.id}`)).toHaveProperty('error')
  server.tick()
  await vi.waitFor(async () => expect(await server.world.files.read(picture!.fileId!)).toBeUndefined())
  expect(server.records('media', user.id)).toHaveLength(1)
})

test('an archive without messages, or one that expands too much, fails with the reason', async () => {
  expect(await importFile(await upload({ 'a.txt': '你好' }))).toMatchObject({
    status: 'failed',
    error: '来源文件里没有聊天消息',
  })
  const swelling = new Uint8Array(64 * 1024 * 1024)
  expect(await importFile(await upload({ '聊天记录.txt': swelling }))).toMatchObject({ status: 'failed' })
})

test('the list contains each record once, page by page', async () => {
  const long = Array.from({ length: 20_001 }, (_, at) => say('长', at)).join('')
  expect(await importFile(await upload({ '聊天记录.txt': long }))).toMatchObject({
    messageCount: 20_000,
    truncated: true,
  })
  const ids: string[] = []
  let cursor: string | null = ''
  while (cursor !== null) {
    const page: { items: Shown[]; nextCursor: string | null } = await ask(
      `?limit=1&cursor=${encodeURIComponent(cursor)}`,
    )
    ids.push(...page.items.map(({ id }) => id))
    cursor = page.nextCursor
  }
  expect(ids).toHaveLength(new Set(ids).size)
  expect(ids.length).toBeGreaterThan(2)
})
