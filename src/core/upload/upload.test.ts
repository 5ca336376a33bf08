import { createTestServer } from '../../../server/testServer'
import { classifyError } from '../http/classifyError'
import { setGlobalErrorHandler } from '../http/httpCore'
import { appLogger } from '../log/appLogger'
import { uploadAudioAuto, uploadFileAuto } from './uploadAuto'
import { parseUploadErrorMessage } from './uploadErrors'
import { uploadFileByKind } from './uploadFileByKind'
import type { UploadRecord } from './uploadRequest'
import { uploadWithFallbacks } from './uploadWithFallbacks'
import { XhrOverFetch } from './XhrOverFetch'

const MIB = 1024 * 1024

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const calls: string[] = []
  let inFlight = 0
  let mostParts = 0
  vi.stubGlobal('localStorage', { getItem: () => token })
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const path = new URL(url).pathname.replace('/api', '')
    calls.push(init.method === 'PUT' ? 'PUT' : path)
    const isPart = path.endsWith('/part')
    if (isPart) mostParts = Math.max(mostParts, ++inFlight)
    return server.fetch(url, init).finally(() => isPart && inFlight--)
  })
  const read = async ({ id }: UploadRecord) =>
    (
      await server.fetch(`http://127.0.0.1/api/upload/${id}/content`, { headers: { Authorization: `Bearer ${token}` } })
    ).text()
  appLogger.enableConsoleLog = false
  return { server, calls, read, mostParts: () => mostParts }
}

/** Makes the delays between retries fifty times shorter. Longer timeouts stay as they are. */
function hurry() {
  const { setTimeout } = globalThis
  vi.stubGlobal('setTimeout', (run: () => void, delay = 0) => setTimeout(run, delay > 1000 ? delay : delay / 50))
}

test.each([
  [5_242_879, ['/upload/file']],
  [5_242_880, ['/upload/direct/initiate', 'PUT', '/upload/direct/complete']],
])('a document of %i bytes is uploaded with %j', async (size, expected) => {
  const { calls } = await start()
  const progress: number[] = []
  const record = await uploadFileAuto(new File(['x'.repeat(size)], '报告.txt'), (percent) => progress.push(percent))
  expect(record).toMatchObject({ filename: '报告.txt', size })
  expect(calls).toEqual(expected)
  expect(progress.length).toBeGreaterThan(2)
  expect(progress[progress.length - 1]).toBe(100)
  expect(progress).toEqual([...progress].sort((a, b) => a - b))
})

test('without direct uploads, three parts at a time are sent, and a part that failed twice is sent again', async () => {
  hurry()
  const { server, calls, read, mostParts } = await start()
  server.fail({ path: '/upload/direct/initiate', status: 503 })
  server.fail({ path: '/upload/multipart/part', status: 500, times: 2 })
  const letters = ['a', 'b', 'c', 'd', 'e'].map((letter) => letter.repeat(5 * MIB)).join('')
  const progress: number[] = []
  const record = await uploadFileAuto(new File([letters.slice(0, -3 * MIB)], 'a.txt'), (percent) =>
    progress.push(percent),
  )
  expect(await read(record)).toBe(letters.slice(0, -3 * MIB))
  expect(calls.filter((path) => path === '/upload/multipart/part')).toHaveLength(7)
  expect(mostParts()).toBe(3)
  expect(progress[progress.length - 1]).toBe(100)
  expect(progress).toEqual([...new Set(progress)].sort((a, b) => a - b))
})

test('a part that fails three times ends the upload, and the server can delete the other parts', async () => {
  hurry()
  const { server, calls } = await start()
  server.fail({ path: '/upload/direct/initiate', status: 501 })
  server.fail({ path: '/upload/multipart/part', status: 500, message: '磁盘已满' })
  await expect(uploadFileAuto(new File(['x'.repeat(6 * MIB)], 'a.txt'))).rejects.toThrow('磁盘已满')
  expect(calls[calls.length - 1]).toBe('/upload/multipart/abort')
  expect(calls).not.toContain('/upload/file')
})

test('a cancelled upload ends at once, without a fallback', async () => {
  const { server, calls } = await start()
  server.fail({ path: '/upload/direct/initiate', status: 503 })
  server.fail({ path: '/upload/multipart/part', delay: 5000 })
  const cancel = new AbortController()
  const file = new File(['x'.repeat(6 * MIB)], 'a.txt')
  const request = { type: 'file', file, filename: 'a.txt', mimeType: 'text/plain', signal: cancel.signal } as const
  const uploading = uploadWithFallbacks(request, () => Promise.reject(new Error('not this way')))
  await vi.waitFor(() => expect(calls).toContain('/upload/multipart/part'))
  cancel.abort()
  await expect(uploading).rejects.toMatchObject({ name: 'AbortError', message: '上传已取消' })
  expect(calls[calls.length - 1]).toBe('/upload/multipart/abort')
})

test('without direct and multipart uploads, a recording is sent in one request', async () => {
  const { server, calls } = await start()
  server.fail({ path: '/upload/direct/initiate', status: 503 })
  server.fail({ path: '/upload/multipart/initiate', status: 503 })
  const audio = new Blob(['x'.repeat(5 * MIB)], { type: 'audio/webm' })
  const record = await uploadAudioAuto(audio, 'a.webm', 12.6, { purpose: 'recording' })
  expect(record).toMatchObject({ duration: 13, size: 5 * MIB })
  expect(calls[calls.length - 1]).toBe('/upload/audio')
})

test('an upload is retried once after a network error, but not after a refusal', async () => {
  hurry()
  const { server, calls } = await start()
  const file = new File(['x'], 'a.txt')
  const stopRefusing = server.fail({ path: '/upload/file', status: 413, message: '文件太大' })
  await expect(uploadFileAuto(file)).rejects.toThrow('文件太大')
  expect(calls).toHaveLength(1)
  stopRefusing()

  server.fail({ path: '/upload/file', drop: true, times: 1 })
  await expect(uploadFileAuto(file)).resolves.toMatchObject({ size: 1 })
  server.fail({ path: '/upload/file', drop: true })
  await expect(uploadFileAuto(file)).rejects.toThrow('上传失败，请检查网络连接')
  expect(calls).toHaveLength(5)
})

test('an upload that is refused because the session has expired tells the app', async () => {
  const { server } = await start()
  const ended = vi.fn()
  setGlobalErrorHandler(ended)
  server.fail({ path: '/upload', status: 401, code: 'TOKEN_REVOKED' })
  await expect(uploadFileAuto(new File(['雾'], '江面.txt'))).rejects.toThrow()
  await expect(uploadFileByKind(new File(['雾'], '江面.png'), 'image', { fileName: '江面.png' })).rejects.toThrow()
  expect(ended.mock.calls).toMatchObject([[{ code: 'TOKEN_REVOKED' }], [{ code: 'TOKEN_REVOKED' }]])
  setGlobalErrorHandler(null)
})

test('a file whose response was lost is sent again and stored once', async () => {
  hurry()
  const { server, calls, read } = await start()
  const { user } = await server.signIn()
  server.fail({ path: '/upload', drop: true, applied: true, times: 1 })
  const document = await uploadFileAuto(new File(['x'], 'a.txt'))
  server.fail({ path: '/upload', drop: true, applied: true, times: 1 })
  await uploadAudioAuto(new Blob(['y']), 'a.wav', 1)
  expect(calls).toEqual(['/upload/file', '/upload/file', '/upload/audio', '/upload/audio'])
  // The file is also stored only once if the user has to start the upload again.
  const twiceLost = new File(['z'], 'c.txt')
  server.fail({ path: '/upload', drop: true, applied: true, times: 2 })
  await expect(uploadFileAuto(twiceLost)).rejects.toThrow()
  await uploadFileAuto(twiceLost)
  // If the last request for a large file is lost, only this request is repeated, not the whole upload.
  const large = new File(['x'.repeat(6 * MIB)], 'b.txt')
  server.fail({ path: '/upload/direct/complete', drop: true, applied: true, times: 1 })
  await uploadFileAuto(large)
  server.fail({ path: '/upload/direct/initiate', status: 503 })
  server.fail({ path: '/upload/multipart/complete', drop: true, applied: true, times: 1 })
  await uploadFileAuto(large)
  const names = server.records('media', user.id).map(({ filename }) => filename)
  expect(names).toEqual(['a.txt', 'a.wav', 'c.txt', 'b.txt', 'b.txt'])
  expect(await read(document)).toBe('x')
})

test('an upload has a timeout after its last byte, and the next one can begin', async () => {
  const { server, calls } = await start()
  const large = new File(['x'.repeat(6 * MIB)], 'b.txt')
  const speak = server.fail({ path: '/upload/direct/complete', delay: 1e9 })
  vi.useFakeTimers()
  const ended = expect(uploadFileAuto(large)).rejects.toThrow('上传超时，请检查网络连接')
  await vi.waitFor(() => expect(calls).toContain('/upload/direct/complete'))
  // Long enough for both tries to time out.
  await vi.advanceTimersByTimeAsync(150_000)
  await ended
  vi.useRealTimers()
  speak()
  await expect(uploadFileAuto(large)).resolves.toMatchObject({ filename: 'b.txt' })
})

test('the error of a queued upload shows whether there was an outage or a refusal', async () => {
  const { server } = await start()
  const upload = (timeoutMs?: number) => uploadFileByKind(new Blob(['x']), 'image', { fileName: 'a.webp', timeoutMs })
  const classOf = (uploading: Promise<unknown>) => uploading.then(() => 'done', classifyError)
  expect(await classOf(upload())).toBe('done')
  server.fail({ path: '/upload/image', status: 400, times: 1 })
  expect(await classOf(upload())).toBe('business')
  server.fail({ path: '/upload/image', status: 502, times: 1 })
  expect(await classOf(upload())).toBe('gateway')
  server.fail({ path: '/upload/image', delay: 200 })
  const late = upload(20)
  expect(await classOf(late)).toBe('transport')
  await expect(late).rejects.toThrow('上传超时，请检查网络连接')
})

test.each([
  ['{"message":["a","b"]}', 'a；b'],
  ['{"error":{"message":"满了"}}', '满了'],
  ['{"message":[]}', '上传失败'],
  ['<html>', '上传失败'],
])('the error response %s gives the message %s', (body, message) => {
  expect(parseUploadErrorMessage(body, '上传失败')).toBe(message)
})
