import { render, screen } from '@testing-library/react'
import { toast } from 'sonner'
import { VideoMessageContent } from '@/chat/cards/content/VideoMessageContent'
import { toPendingFile, toPendingImage } from '@/chat/engine/attachments/pendingAttachments'
import { readChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { ApiError } from '@/core/http/ApiError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { NotesApi } from '@/services/NotesApi'
import type { MediaUploads, VideoUploadOptions } from '@/services/uploads/mediaUploads'
import { createTestServer } from '../../../../server/testServer'
import type { Jotting } from './list/jotting'
import { NotesManager } from './list/NotesManager'
import { deleteJotting } from './sending/deleteJotting'
import { sendAttachments } from './sending/sendAttachments'
import { listWaitingUploads } from './sending/waitingUploads'

// Only a real browser can compress photos and videos.
vi.mock('@/services/uploads/prepareMediaFiles', () => ({
  prepareMediaFiles: async (_: string, files: File[]) => files,
}))

const photo = (name: string) => toPendingImage({ file: new File([name], `${name}.jpg`, { type: 'image/jpeg' }) })
const film = () => toPendingFile(new File(['film'], '潮水.mp4', { type: 'video/mp4' }))
const draftKey = 'page:/notes/'
let manager: NotesManager
let storedFiles: () => object[]

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
  await clearAllData()
  const server = createTestServer()
  const { id } = await signInTo(server)
  storedFiles = () => server.records('media', id)
  manager = new NotesManager()
})
afterEach(() => {
  vi.restoreAllMocks()
  Reflect.deleteProperty(navigator, 'locks')
})

function send(message: Parameters<typeof sendAttachments>[1], failure?: Error) {
  const upload = async (file: File, { onCompressed }: VideoUploadOptions = {}) => {
    await onCompressed?.(new File(['small'], '压缩.mp4', { type: 'video/mp4' }), file)
    if (failure) throw failure
    return { id: file.name, url: `/${file.name}` }
  }
  const uploads = {
    uploadLivePhotoOrImage: async (file: File) => ({ image: await upload(file), livePhotoVideo: null }),
    uploadVideo: upload,
    uploadAudio: (file: File) => upload(file),
    uploadFile: (file: File) => upload(file),
  } as unknown as MediaUploads
  return sendAttachments({ list: manager, draftKey, reportSaved: () => undefined }, message, { uploads })
}
const shown = () => manager.store.getState().messages

test('photos and a video become one jotting and keep their order', async () => {
  const create = vi.spyOn(NotesApi, 'createNote').mockResolvedValue({ id: 'note' })
  const [first, video, last] = [photo('一'), film(), photo('三')]
  await send({ text: '起雾了 ', images: [first, last], files: [video] })
  expect(create.mock.calls).toMatchObject([
    [{ content: '起雾了', mediaOrder: ['一.jpg', '潮水.mp4', '三.jpg'], videoFileId: '潮水.mp4' }],
  ])
  expect(shown()).toMatchObject([{ id: 'note', sending: false }])
  expect(await db.mediaUploads.count()).toBe(0)
})

test.each([
  ['the connection breaks', 0],
  ['the session expires', 401],
])('when %s during the upload, the photos and their text wait on the device', async (_, status) => {
  const { attachmentIds } = await send({ text: '起雾了', images: [photo('一')] }, new ApiError('断了', status))
  expect(attachmentIds).toEqual([])
  expect(shown()).toMatchObject([{ type: 'image', content: '起雾了', sending: true }])
  expect(await db.mediaUploads.toArray()).toMatchObject([
    { payload: { content: '起雾了' }, localMessageId: shown()[0]!.id },
  ])
})

test('the text of a video is shown while the video waits for the connection', async () => {
  await send({ text: '起雾了', files: [film()] }, new ApiError('断了', 0))
  render(<VideoMessageContent message={shown()[0]!} isUser />)
  await screen.findByText('起雾了')
})

test('when the upload of a compressed video breaks off, the queue sends the compressed file', async () => {
  await send({ text: '起雾了', files: [film()] }, new ApiError('断了', 0))
  await vi.waitFor(() => expect(storedFiles()).toMatchObject([{ filename: '压缩.mp4', size: 5 }]))
  await vi.waitFor(async () => expect(await db.fileCache.count()).toBe(0))
})

test('photos are stored on the device while they wait for other uploads to finish', async () => {
  const locks = { request: () => new Promise(() => undefined) }
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true })
  void send({ text: '起雾了', images: [photo('一')] })
  await vi.waitFor(async () => expect(await db.mediaUploads.count()).toBe(1))
})

test('a video added offline is stored before it is compressed, because that takes as long as the video plays', async () => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  void send({ text: '起雾了', images: [photo('一')], files: [film()] })
  await vi.waitFor(async () => expect(await db.mediaUploads.count()).toBe(2))
})

test('photos and a video that wait for their upload are listed as one jotting, and are deleted together', async () => {
  const locks = { request: () => new Promise(() => undefined), query: async () => ({}) }
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true })
  void send({ text: '起雾了', images: [photo('一')], files: [film()] })
  await vi.waitFor(async () => expect(await db.mediaUploads.count()).toBe(2))
  const [{ id }] = shown() as [Jotting]
  expect(await listWaitingUploads({})).toMatchObject([{ id }])
  await deleteJotting(manager, id)
  expect(await db.mediaUploads.count()).toBe(0)
})

test('photos are not uploaded again when only creating their jotting has failed', async () => {
  vi.spyOn(NotesApi, 'createNote').mockRejectedValue(new ApiError('忙', 503))
  await send({ text: '起雾了', images: [photo('一'), photo('二')] })
  expect(await db.mediaUploads.toArray()).toMatchObject([{ uploadedIds: ['一.jpg', '二.jpg'] }])
})

test.each([
  ['雨.mp3', 'audio/mpeg'],
  ['潮水.mp4', 'video/mp4'],
  ['路线.pdf', 'application/pdf'],
])('%s is not uploaded again either', async (name, type) => {
  vi.spyOn(NotesApi, 'createNote').mockRejectedValue(new ApiError('忙', 503))
  await send({ text: '起雾了', files: [toPendingFile(new File(['…'], name, { type }))] })
  expect(await db.mediaUploads.toArray()).toMatchObject([{ uploadedIds: [name] }])
})

test('when the upload of all photos and videos fails, they and their text go back to the composer', async () => {
  const said = vi.spyOn(toast, 'error')
  const [image, video] = [photo('一'), film()]
  const { attachmentIds } = await send({ text: '起雾了', images: [image], files: [video] }, new ApiError('断了', 0))
  expect(attachmentIds).toEqual([image.id, video.id])
  expect(said).toHaveBeenCalledWith('图片和视频上传失败，请检查网络后重试')
  expect([shown(), readChatDraft(draftKey)?.text, await db.mediaUploads.count()]).toEqual([[], '起雾了', 0])
})

test('when a photo is refused, its text goes back to the composer, above what was typed since', async () => {
  saveChatDraft(draftKey, '散了')
  await send({ text: '起雾了', images: [photo('一')] }, new ApiError('太大', 400))
  expect(readChatDraft(draftKey)?.text).toBe('起雾了\n\n散了')
})

test('when the files are uploaded but their jotting is refused, the error says so', async () => {
  const said = vi.spyOn(toast, 'error')
  vi.spyOn(NotesApi, 'createNote').mockRejectedValue(new ApiError('太长', 400))
  const [image, video] = [photo('一'), film()]
  const { attachmentIds } = await send({ text: '', images: [image], files: [video] })
  expect([attachmentIds, said.mock.calls]).toEqual([[image.id, video.id], [['随记保存失败，请重试']]])
})

test('photos that are deleted before they were stored on the device are not uploaded at the next start', async () => {
  const sending = send({ text: '', images: [photo('一')], files: [film()] })
  await deleteJotting(manager, shown()[0]!.id)
  await sending
  expect([shown(), await db.mediaUploads.count()]).toEqual([[], 0])
})
