import { titleOfPage } from './resources/linkPreview.ts'
import { isPublicAddress } from './services/publicHosts.ts'
import type { Transcript } from './services/Recognition.ts'
import { createTestServer } from './testServer.ts'

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const call = async (path: string, body?: object | FormData) => {
    const answer = await server.fetch(`/api${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { Authorization: `Bearer ${token}` },
      body: body instanceof FormData ? body : JSON.stringify(body),
    })
    return { status: answer.status, data: answer.status === 204 ? undefined : await answer.json() }
  }
  return { server, call }
}

test.each([
  ['93.184.216.34', true],
  ['2606:2800:220:1::1', true],
  ['127.0.0.1', false],
  ['10.1.2.3', false],
  ['172.31.0.1', false],
  ['169.254.169.254', false],
  ['::1', false],
  ['fd00::1', false],
  ['::ffff:127.0.0.1', false],
  ['2002:7f00:1::', false],
])('the server may fetch pages from %s: %s', (address, isPublic) => {
  expect(isPublicAddress(address)).toBe(isPublic)
})

test('a link preview never requests an internal address, and shows the title as plain text', async () => {
  const { call } = await start()
  const inner = ['http://localhost/', 'http://127.0.0.1/', 'http://[::1]/', 'http://2130706433/', 'file:///etc/passwd']
  for (const url of inner) expect((await call(`/link-preview?url=${encodeURIComponent(url)}`)).status).toBe(400)
  expect(titleOfPage('<head><title lang="en">\n A &amp; B &#8211;  &lt;C&gt; &middot; D </title>')).toBe(
    'A & B – <C> · D',
  )
  expect(titleOfPage('<title'.repeat(40_000))).toBe('')
})

test('a video has no subtitles until it is transcribed', async () => {
  const { call } = await start()
  const form = new FormData()
  form.append('file', new File(['…'], '日出.mp4', { type: 'video/mp4' }))
  const { id } = (await call('/upload/video', form)).data
  expect((await call(`/ai/video/${id}/subtitle`)).data).toEqual({ hasSubtitle: false, text: '', segments: [] })
  expect((await call(`/ai/video/${id}/audio`)).status).toBe(204)
  const written = (await call('/ai/video/transcribe', { videoFileId: id })).data
  expect(written.segments.map((each: { text: string }) => each.text).join('')).toBe(written.text)
  expect((await call(`/ai/video/${id}/subtitle`)).data).toMatchObject({ hasSubtitle: true, text: written.text })
  await call(`/privacy/vault/files/${id}/toggle`, { privacy: true })
  expect((await call(`/ai/video/${id}/subtitle`)).data).toEqual({ hasSubtitle: false, text: '', segments: [] })
})

test('a recording that was made offline is listed among the jottings while it is being transcribed', async () => {
  const { server, call } = await start()
  let tell: (heard: Transcript) => void = () => {}
  server.world.transcribe = () => new Promise((resolve) => (tell = resolve))
  const form = new FormData()
  form.append('file', new File(['…'], '录音.webm', { type: 'audio/webm' }))
  const { id: audioFileId } = (await call('/upload/audio', form)).data
  const sending = call('/notes', { hasVoice: true, audioFileId, clientId: 'one' })
  await vi.waitFor(async () => expect((await call('/notes/today')).data.notes).toMatchObject([{ content: '' }]))
  tell({ text: '江面起了雾', segments: [] })
  expect((await sending).data.content).toBe('江面起了雾')
})

test('a user who has many texts read aloud at once does not delay other users', async () => {
  const server = createTestServer()
  const spoken: string[] = []
  server.world.speak = (text) => new Promise(() => void spoken.push(text))
  for (const [phone, texts] of [
    ['13800000001', ['很长', '很长', '很长']],
    ['13800000002', ['你好']],
  ] as const) {
    const headers = { Authorization: `Bearer ${(await server.signIn(phone)).token}` }
    for (const text of texts)
      void server.fetch('/api/ai/voice/tts', { method: 'POST', headers, body: JSON.stringify({ text }) })
  }
  await vi.waitFor(() => expect([...spoken].sort()).toEqual(['你好', '很长']))
})
