import type { ComposedMessage } from '@/chat/engine/Conversation'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { sendGroupAttachments } from './groupSending'

const picture = (id: string) => ({ id, file: new File([id], `${id}.png`), previewUrl: '' })

test('a picture removed during its upload is not sent, and a retry uploads nothing twice', async () => {
  const stop = new AbortController()
  const upload = vi.fn(async (file: File, { signal }: { signal?: AbortSignal } = {}) => {
    if (signal) stop.abort()
    signal?.throwIfAborted()
    return { image: { id: file.name } }
  })
  const uploads = uploadOnce({ uploadLivePhotoOrImage: upload } as never)
  const post = vi.fn().mockRejectedValueOnce(new Error('500')).mockResolvedValue({})
  const message = {
    text: '',
    images: [picture('out'), picture('in')],
    signalOf: (id: string) => (id === 'out' ? stop.signal : undefined),
  } as unknown as ComposedMessage
  await expect(sendGroupAttachments(message, uploads, post)).rejects.toThrow('500')
  expect(await sendGroupAttachments(message, uploads, post)).toBe('看看我刚发的图片')
  expect(post.mock.calls.map(([sent]) => (sent as { imageFileId: string }).imageFileId)).toEqual(['in.png', 'in.png'])
  expect(upload.mock.calls.filter(([file]) => file.name === 'in.png')).toHaveLength(1)
})
