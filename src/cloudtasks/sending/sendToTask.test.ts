import { toast } from 'sonner'
import type { PendingImage } from '@/chat/engine/attachments/pendingAttachments'
import type { ComposedMessage } from '@/chat/engine/Conversation'
import { appLogger } from '@/core/log/appLogger'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { sendToTask, type QueuedTurn, type TaskHost } from './sendToTask'

const made: string[] = []
const record = (kind: string) => async (body: { content?: string }) => {
  made.push([kind, body.content].join(' ').trim())
  return { id: `m-${kind}`, content: body.content }
}
const upload = async (file: File, { onProgress }: { onProgress?: (percent: number) => void } = {}) => {
  onProgress?.(40.4)
  if (file.name === 'lost.pdf') throw new Error('太大了')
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

test('a task gets the words and the files that went up; the rest stays in the composer', async () => {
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

test('while a round runs the turn waits, written or said, and is made when its time has come', async () => {
  const turns: QueuedTurn[] = []
  const submit = vi.fn(async () => undefined)
  const host = { uploads, submit, isQueueing: true, queue: (turn: QueuedTurn) => turns.push(turn) }
  await sendToTask(host, message)
  await sendToTask(host, { text: '' }, { blob: new Blob(['x']), url: 'blob:voice', duration: 3 })
  expect(turns.map(({ displayMessages }) => displayMessages.map(({ type }) => type))).toEqual([
    ['text', 'image', 'file'],
    ['voice'],
  ])
  expect([made, submit.mock.calls]).toEqual([[], []])
  // However often it is tried, its messages stand there once.
  await turns[0]!.prepare()
  await turns[0]!.prepare()
  expect(made).toEqual(['Image', 'File', 'Text 写成报告'])

  vi.spyOn(MessageApi, 'createVoice').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await expect(turns[1]!.prepare()).rejects.toThrow()
  expect(await turns[1]!.prepare()).toMatchObject({ content: '再加一章', sourceMessageId: 'm-Voice' })
})

test('a recording is handed to the queue at once, and nothing is stored before its turn', async () => {
  const submit = vi.fn(async () => undefined)
  const recording = { blob: new Blob(['x']), url: 'blob:voice', duration: 3 }
  expect(await sendToTask({ uploads, submit, isQueueing: false, queue }, { text: '' }, recording)).toEqual({})
  expect([made, submit.mock.calls]).toEqual([[], []])
  const [turn] = queue.mock.lastCall!
  expect(turn.isDue).toBe(true)
  expect(await turn.prepare()).toMatchObject({ content: '再加一章', sourceMessageId: 'm-Voice' })
})

test('what a task refuses comes back with its files; sent again, it stands in the conversation once', async () => {
  const submit = vi.fn<TaskHost['submit']>().mockRejectedValueOnce(new Error('任务已结束'))
  const host = { uploads, submit, isQueueing: false, queue, refused: new Map() }
  const turn = { text: '等等', images: [photo] }
  expect(await sendToTask(host, turn)).toEqual({
    isTextLost: true,
    isTold: true,
    attachmentIds: ['a.jpg'],
  })
  expect(await sendToTask(host, turn)).toEqual({})
  expect(made).toEqual(['Image', 'Text 等等'])
  await sendToTask(host, turn)
  expect(made).toHaveLength(4)
})
