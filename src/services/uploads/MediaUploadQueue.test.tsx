import { createTestServer } from '@/../server/testServer'
import { ApiError } from '@/core/http/ApiError'
import { storeToken } from '@/core/http/httpCore'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { clearAllData, db } from '@/localdata/db'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { NotesApi } from '../NotesApi'
import {
  MEDIA_UPLOAD_FAILED_EVENT,
  MEDIA_UPLOAD_FLUSHED_EVENT,
  MediaUploadQueue,
  type MediaUploadFailed,
} from './MediaUploadQueue'
import { prepareMediaFiles } from './prepareMediaFiles'

// Only a real browser can compress photos and videos.
vi.mock('./prepareMediaFiles', () => ({ prepareMediaFiles: vi.fn(async (_, files) => files) }))

const createNote = vi.spyOn(NotesApi, 'createNote')
const link = vi.spyOn(networkService, 'getStatus')
const photo = (name: string) => new File([name], name, { type: 'image/jpeg' })
async function enqueue(queue: MediaUploadQueue, ...files: Parameters<MediaUploadQueue['keep']>) {
  const task = await queue.keep(...files)
  queue.release([task.id])
  await queue.flush()
  return task
}
const write = (queue: MediaUploadQueue, text: string, id = text) =>
  enqueue(queue, 'image', [photo(`${text}.jpg`)], { content: text, date: '2026-03-05' }, id)

/** Signs in at a new test server and records the events of the queue. */
async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  vi.stubGlobal('fetch', (...request: Parameters<typeof server.fetch>) => server.fetch(...request))
  storeToken(token)
  localStorage.setItem('userId', user.id)
  const told: [string, unknown][] = []
  const listen = ({ type, detail }: CustomEvent<unknown>) => told.push([type, detail])
  for (const type of [MEDIA_UPLOAD_FLUSHED_EVENT, MEDIA_UPLOAD_FAILED_EVENT]) {
    window.addEventListener(type, listen as never)
    onTestFinished(() => window.removeEventListener(type, listen as never))
  }
  return { server, told, userId: user.id, files: () => server.records<{ filename: string }>('media', user.id) }
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await clearAllData()
  createNote.mockReset().mockResolvedValue({ id: 'note' })
  link.mockReturnValue(false)
})

test('two jottings written offline survive a restart, are sent once and in order, and are reported in one event', async () => {
  const { told, files } = await start()
  const closed = new MediaUploadQueue()
  await write(closed, '早市')
  await write(closed, '潮水')
  expect(files()).toEqual([])

  link.mockReturnValue(true)
  const opened = new MediaUploadQueue()
  await Promise.all([opened.flush(), opened.flush()])
  expect(files().map(({ filename }) => filename)).toEqual(['早市.jpg', '潮水.jpg'])
  expect(createNote.mock.calls).toMatchObject([
    [{ content: '早市', date: '2026-03-05', hasImage: true, imageFileIds: [expect.any(String)] }],
    [{ content: '潮水' }],
  ])
  expect(told).toEqual([[MEDIA_UPLOAD_FLUSHED_EVENT, { localMessageIds: ['早市', '潮水'] }]])
  expect([await db.mediaUploads.count(), await db.fileCache.count()]).toEqual([0, 0])
})

test('a jotting waits until its goal, which was created offline, has a server id, and is sent with that id', async () => {
  const { files } = await start()
  const syncInfo = vi.spyOn(goalRepository, 'getSyncInfo').mockResolvedValue({ hasCreation: true })
  const queue = new MediaUploadQueue()
  await enqueue(queue, 'image', [photo('琴.jpg')], { content: '琴', goalId: 'local_1' })
  link.mockReturnValue(true)
  await queue.flush()
  expect([files(), await db.mediaUploads.count()]).toEqual([[], 1])
  syncInfo.mockResolvedValue({ serverId: 'goal', hasCreation: false })
  await queue.flush()
  expect(createNote.mock.calls).toMatchObject([[{ content: '琴', goalId: 'goal' }]])
  syncInfo.mockRestore()
})

test('the queue gives up after five refusals; network and server errors don’t count', async () => {
  const { told, files } = await start()
  const queue = new MediaUploadQueue()
  const { id } = await write(queue, '集市')
  link.mockReturnValue(true)
  for (const status of [0, 502, 401, 503, 429]) {
    createNote.mockRejectedValueOnce(new ApiError('忙', status))
    await queue.flush()
  }
  expect(await db.mediaUploads.get(id)).toMatchObject({ status: 'pending', retryCount: 0, lastError: '忙' })

  createNote.mockRejectedValue(new ApiError('内容不合规', 400))
  for (let pass = 0; pass < 7; pass += 1) await queue.flush()
  const failed: MediaUploadFailed = { taskIds: [id], localMessageIds: ['集市'], message: '内容不合规' }
  expect(told).toEqual([[MEDIA_UPLOAD_FAILED_EVENT, failed]])

  createNote.mockResolvedValue({ id: 'note' })
  await queue.retryFailed([id])
  expect(told[1]).toEqual([MEDIA_UPLOAD_FLUSHED_EVENT, { localMessageIds: ['集市'] }])
  expect(files()).toHaveLength(1)
})

test('a live photo that was added offline is uploaded with its video, time and position', async () => {
  const { files } = await start()
  const exif = { shotAt: new Date('2026-03-05T09:07:11Z'), latitude: 36.1, cameraModel: 'X100' }
  const videoFile = new File(['moves'], '潮水.mp4', { type: 'video/mp4' })
  await enqueue(new MediaUploadQueue(), 'image', [photo('潮水.jpg')], { photos: [{ exif, videoFile }] })
  link.mockReturnValue(true)
  await new MediaUploadQueue().flush()
  const [picture, movement] = files()
  const taken = { shotAt: '2026-03-05T09:07:11.000Z', latitude: 36.1, cameraModel: 'X100' }
  expect(picture).toMatchObject({ filename: '潮水.jpg', ...taken, livePhotoVideoId: (movement as { id?: string }).id })
  expect(createNote).toHaveBeenCalledWith(expect.objectContaining({ imageFileIds: [(picture as { id?: string }).id] }))
  expect(await db.fileCache.count()).toBe(0)
})

test('after the browser was killed between two photos, only the second one is uploaded', async () => {
  const { server, files } = await start()
  const queue = new MediaUploadQueue()
  await enqueue(queue, 'image', [photo('一.jpg'), photo('二.jpg')], {})
  link.mockReturnValue(true)
  const upload = vi.spyOn(server, 'fetch')
  upload.mockImplementation(async (...request) => {
    upload.mockImplementation(() => new Promise(() => undefined))
    return server.fetch.call(server, ...request)
  })
  void queue.flush()
  await vi.waitFor(async () => expect(upload.mock.calls.length).toBeGreaterThan(1))
  upload.mockRestore()
  await new MediaUploadQueue().flush()
  expect(files().map(({ filename }) => filename)).toEqual(['一.jpg', '二.jpg'])
})

test.each([
  ['image', '潮水.heic', '潮水.webp'],
  ['video', '潮水.mov', '潮水.mp4'],
] as const)(
  'a large %s is compressed once, and every attempt uploads the compressed file',
  async (type, name, smaller) => {
    const { server, files } = await start()
    const compress = vi.mocked(prepareMediaFiles).mockClear()
    compress.mockResolvedValueOnce([new File(['small'], smaller, { type: `${type}/x` })])
    const original = new File(['much larger'], name)
    // The app is closed while it uploads the original.
    await new MediaUploadQueue().keep(type, [original], {})
    server.fail({ path: `/upload/${type}`, drop: true, times: 1 })
    link.mockReturnValue(true)
    await new MediaUploadQueue().flush()
    expect(files()).toEqual([])
    await new MediaUploadQueue().flush()
    expect(files()).toMatchObject([{ filename: smaller, size: 5 }])
    expect(compress).toHaveBeenCalledOnce()
    expect(await db.fileCache.count()).toBe(0)
  },
)

test('a hidden page, which can’t compress videos, sends the other jottings first', async () => {
  const { files } = await start()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const queue = new MediaUploadQueue()
  await enqueue(queue, 'video', [new File(['film'], '潮水.mov')], {})
  await write(queue, '早市')
  link.mockReturnValue(true)
  await queue.flush()
  expect(files()).toMatchObject([{ filename: '早市.jpg' }])
  hidden.mockRestore()
  await queue.flush()
  expect(files()).toMatchObject([{ filename: '早市.jpg' }, { filename: '潮水.mov' }])
})

test('a photo whose response was lost is not stored twice; one that was deleted on the server is uploaded again', async () => {
  const { server, userId } = await start()
  const stored = () => server.records('media', userId).map(({ id }) => id)
  const queue = new MediaUploadQueue()
  await write(queue, '潮水')
  link.mockReturnValue(true)
  server.fail({ path: '/upload/image', drop: true, applied: true, times: 1 })
  await queue.flush()
  createNote.mockRejectedValueOnce(new ApiError('图片不存在', 404))
  await queue.flush()
  const first = stored()
  expect([first.length, createNote.mock.lastCall]).toMatchObject([1, [{ imageFileIds: first }]])
  const media = server.world.records.table('media')
  media.all(userId).forEach((file) => media.remove(file))
  await queue.flush()
  expect(stored()).not.toEqual(first)
  expect(createNote.mock.lastCall).toMatchObject([{ imageFileIds: stored() }])
})

test('the queue tries again after a server error, even if the device was never offline', async () => {
  const { told } = await start()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  createNote.mockRejectedValueOnce(new ApiError('忙', 503))
  const queue = new MediaUploadQueue()
  await write(queue, '潮水')
  link.mockReturnValue(true)
  await queue.flush()
  expect(told).toEqual([])
  vi.advanceTimersByTime(60_000)
  await vi.waitFor(() => expect(told).toEqual([[MEDIA_UPLOAD_FLUSHED_EVENT, { localMessageIds: ['潮水'] }]]))
})

test('a user neither sends nor retries the jottings of the previous user', async () => {
  const { userId, files } = await start()
  const queue = new MediaUploadQueue()
  const { id } = await write(queue, '日记')
  localStorage.setItem('userId', 'somebody')
  link.mockReturnValue(true)
  await queue.flush()
  await db.mediaUploads.update(id, { status: 'failed' })
  await queue.retryFailed([id])
  expect([files(), createNote.mock.calls]).toEqual([[], []])

  // After an expired session, the first user signs in again. Then the jotting is sent.
  localStorage.setItem('userId', userId)
  await queue.retryFailed([id])
  expect(createNote).toHaveBeenCalledTimes(1)
})

test('a jotting that was deleted before or during its upload is not created on the server', async () => {
  const { server, told } = await start()
  const queue = new MediaUploadQueue()
  await write(queue, '写错了')
  await queue.discard('写错了')
  link.mockReturnValue(true)
  vi.stubGlobal('fetch', async (...request: Parameters<typeof server.fetch>) => {
    await queue.discard('也删掉')
    return server.fetch(...request)
  })
  await write(queue, '也删掉')
  await queue.flush()
  expect([createNote.mock.calls, told, await db.fileCache.count()]).toEqual([[], [], 0])
})
