import { toast } from 'sonner'
import { attachmentDatabase } from '@/chat/engine/attachments/attachmentDatabase'
import type { PendingImage } from '@/chat/engine/attachments/pendingAttachments'
import type { ComposedMessage } from '@/chat/engine/Conversation'
import { appLogger } from '@/core/log/appLogger'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { sendRecordingToTask } from './sendRecordingToTask'
import { sendToTask, type TaskHost } from './sendToTask'

const made: string[] = []
let uploadable: Set<string>
const record = (kind: string) => async (body: { content?: string }) => {
  made.push([kind, body.content].join(' ').trim())
  return { id: `m-${kind}`, content: body.content }
}
const upload = async (file: File, { onProgress }: { onProgress?: (percent: number) => void } = {}) => {
  onProgress?.(40.4)
  if (!uploadable.has(file.name)) throw new Error('太大了')
  return { id: file.name, url: `/${file.name}`, filename: file.name, mimeType: file.type }
}
const uploads = {
  uploadLivePhotoOrImage: async (file: File) => ({ image: await upload(file), livePhotoVideo: null }),
  uploadVideo: upload,
  uploadFile: upload,
  uploadVoiceRecording: async () => ({ id: 'sound', url: '/sound' }),
} as unknown as TaskHost['uploads']
const pending = (name: string, type = '') => ({ id: name, name, size: 1, file: new File(['x'], name, { type }) })
const photo = { ...pending('a.jpg', 'image/jpeg'), url: 'blob:a' } as PendingImage

beforeEach(() => {
  appLogger.enableConsoleLog = false
  made.length = 0
  uploadable = new Set(['a.jpg', 'b.pdf'])
  for (const name of ['Text', 'Image', 'File', 'Voice'] as const)
    vi.spyOn(MessageApi, `create${name}`).mockImplementation(record(name) as never)
  vi.spyOn(AiApi, 'speechToText').mockResolvedValue({ text: '再加一章', confidence: 1 } as never)
  vi.spyOn(AiApi, 'polishVoiceText').mockResolvedValue({ polishedText: '再加一章' })
  vi.spyOn(MessageApi, 'updateVoiceText').mockResolvedValue({} as never)
  URL.revokeObjectURL = () => undefined
})

const queue = vi.fn<TaskHost['queue']>()
const onShown = vi.fn()
const onProgress = vi.fn()
const message: ComposedMessage = {
  text: '写成报告 ',
  images: [photo],
  files: [pending('b.pdf'), pending('lost.pdf')],
  onShown,
  onProgress,
}

test('a task receives the text and the uploaded files; files that failed stay in the composer', async () => {
  const told = vi.spyOn(toast, 'error')
  const submit = vi.fn(async () => undefined)
  expect(await sendToTask({ uploads, submit, isQueueing: false, queue }, message)).toEqual({})
  expect(submit).toHaveBeenCalledWith({
    content: '写成报告',
    attachments: [
      { fileId: 'a.jpg', type: 'image', name: 'a.jpg', mimeType: 'image/jpeg' },
      expect.objectContaining({ fileId: 'b.pdf', type: 'file' }),
    ],
    skipUserMessage: true,
    sourceMessageId: 'm-Text',
  })
  expect(made).toEqual(['Image', 'File', 'Text 写成报告'])
  expect(onShown).toHaveBeenCalledWith(['a.jpg', 'b.pdf'])
  expect(onProgress).toHaveBeenCalledWith('b.pdf', 40)
  expect(told).toHaveBeenCalledWith('附件发送失败：太大了')

  await sendToTask({ uploads, submit, isQueueing: false, queue }, { text: '继续' })
  expect(submit).toHaveBeenLastCalledWith({ content: '继续', attachments: [], skipUserMessage: false })
})

test('a new task is not created while one of its files is missing', async () => {
  const submit = vi.fn(async () => undefined)
  const host = { uploads, submit, isQueueing: false, isNew: true, queue }
  expect(await sendToTask(host, message)).toMatchObject({ isTextLost: true })
  expect(submit).not.toHaveBeenCalled()
  uploadable.add('lost.pdf')
  await sendToTask(host, message)
  expect(submit).toHaveBeenCalledTimes(1)
})

test('while a round is running the turn is queued, and its messages are created once when it is sent', async () => {
  const submit = vi.fn(async () => undefined)
  await sendToTask({ uploads, submit, isQueueing: true, queue }, message)
  const [turn] = queue.mock.lastCall!
  expect(turn.displayMessages.map(({ type }) => type)).toEqual(['text', 'image', 'file'])
  expect([made, submit.mock.calls]).toEqual([[], []])
  await turn.prepare()
  await turn.prepare()
  expect(made).toEqual(['Image', 'File', 'Text 写成报告'])
})

test('a queued turn is stored on the device until it has been sent or removed', async () => {
  localStorage.setItem('userId', 'ann')
  await sendToTask({ sessionId: 'task:1', uploads, submit: vi.fn(), isQueueing: true, queue }, message)
  const keptNames = async () => {
    const turns = await attachmentDatabase.turns.toArray()
    return turns.map(({ text, images, files }) => [text, ...[...images, ...files].map(({ id }) => id)])
  }
  await vi.waitFor(async () => expect(await keptNames()).toEqual([['写成报告', 'a.jpg', 'b.pdf']]))
  queue.mock.lastCall![0].release()
  await vi.waitFor(async () => expect(await keptNames()).toEqual([]))
})

test('a recording is sent together with its attachments, or stays in the queue with them', async () => {
  const recording = { blob: new Blob(['x']), url: 'blob:voice', duration: 3 }
  sendRecordingToTask({ uploads, isQueueing: false, queue }, { ...message, text: '' }, recording)
  expect(onShown).toHaveBeenLastCalledWith(['a.jpg', 'b.pdf', 'lost.pdf'])
  const [turn] = queue.mock.lastCall!
  expect(turn).toMatchObject({ isDue: true, displayMessages: [{ type: 'voice' }, { type: 'image' }, {}, {}] })
  await expect(turn.prepare()).rejects.toThrow('附件没有发出去')
  expect(made).toEqual([])

  vi.spyOn(MessageApi, 'createVoice').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  uploadable.add('lost.pdf')
  await expect(turn.prepare()).rejects.toThrow('Failed to fetch')
  const { content, attachments, sourceMessageId } = await turn.prepare()
  expect([content, attachments.length, sourceMessageId]).toEqual(['再加一章', 3, 'm-Voice'])
  expect(made).toEqual(['Image', 'File', 'File', 'Voice'])
})

test('a refused turn returns to the composer with its files, and sending it again makes no second message', async () => {
  const submit = vi.fn<TaskHost['submit']>().mockRejectedValueOnce(new Error('任务已结束'))
  const host = { uploads, submit, isQueueing: false, queue, refused: new Map() }
  const turn = { text: '等等', images: [photo] }
  expect(await sendToTask(host, turn)).toEqual({
    isTextLost: true,
    isFailureShown: true,
    attachmentIds: ['a.jpg'],
  })
  expect(await sendToTask(host, turn)).toEqual({})
  expect(made).toEqual(['Image', 'Text 等等'])
  await sendToTask(host, turn)
  expect(made).toHaveLength(4)
})
