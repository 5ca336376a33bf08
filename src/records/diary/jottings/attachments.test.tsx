import { toast } from 'sonner'
import { toPendingFile, toPendingImage } from '@/chat/engine/attachments/pendingAttachments'
import { readChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { NotesApi } from '@/services/NotesApi'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import { createTestServer } from '../../../../server/testServer'
import { NotesManager } from './list/NotesManager'
import { sendAttachments } from './sending/sendAttachments'

const photo = (name: string) => toPendingImage({ file: new File([name], `${name}.jpg`, { type: 'image/jpeg' }) })
const film = () => toPendingFile(new File(['film'], '潮水.mp4', { type: 'video/mp4' }))
const draftKey = 'page:/notes/'
let manager: NotesManager

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
  await clearAllData()
  const server = createTestServer()
  await signInTo(server)
  manager = new NotesManager()
})
afterEach(() => {
  vi.restoreAllMocks()
})

function send(message: Parameters<typeof sendAttachments>[1], failure?: Error) {
  const upload = async (file: File) => {
    if (failure) throw failure
    return { id: file.name, url: `/${file.name}` }
  }
  const uploads = {
    uploadLivePhotoOrImage: async (file: File) => ({ image: await upload(file), livePhotoVideo: null }),
    uploadVideo: upload,
  } as unknown as MediaUploads
  return sendAttachments({ list: manager, draftKey, reportSaved: () => undefined }, message, { uploads })
}
const shown = () => manager.store.getState().messages

test('photos and a video become one jotting, in the order in which they stand', async () => {
  const create = vi.spyOn(NotesApi, 'createNote').mockResolvedValue({ id: 'note' })
  const [first, video, last] = [photo('一'), film(), photo('三')]
  await send({ text: '起雾了 ', images: [first, last], files: [video] })
  expect(create.mock.calls).toMatchObject([
    [{ content: '起雾了', mediaOrder: ['一.jpg', '潮水.mp4', '三.jpg'], videoFileId: '潮水.mp4' }],
  ])
  expect(shown()).toMatchObject([{ id: 'note', sending: false }])
  expect(await db.mediaUploads.count()).toBe(0)
})

test('photos whose link breaks wait on this device with their words', async () => {
  const { attachmentIds } = await send({ text: '起雾了', images: [photo('一')] }, new ApiError('断了', 0))
  expect(attachmentIds).toEqual([])
  expect(shown()).toMatchObject([{ type: 'image', content: '起雾了', sending: true }])
  expect(await db.mediaUploads.toArray()).toMatchObject([
    { payload: { content: '起雾了' }, localMessageId: shown()[0]!.id },
  ])
})

test('a set that fails whole gives back its items and its words', async () => {
  const said = vi.spyOn(toast, 'error')
  const [image, video] = [photo('一'), film()]
  const { attachmentIds } = await send({ text: '起雾了', images: [image], files: [video] }, new ApiError('断了', 0))
  expect(attachmentIds).toEqual([image.id, video.id])
  expect(said).toHaveBeenCalledWith('图片和视频上传失败，请检查网络后重试')
  expect([shown(), readChatDraft(draftKey)?.text, await db.mediaUploads.count()]).toEqual([[], '起雾了', 0])
})

test('a set whose files have gone up, and whose jotting is refused, says so', async () => {
  const said = vi.spyOn(toast, 'error')
  vi.spyOn(NotesApi, 'createNote').mockRejectedValue(new ApiError('太长', 400))
  const [image, video] = [photo('一'), film()]
  const { attachmentIds } = await send({ text: '', images: [image], files: [video] })
  expect([attachmentIds, said.mock.calls]).toEqual([[image.id, video.id], [['随记保存失败，请重试']]])
})
