import { AiApi } from '@/services/AiApi'
import { markDeletedWhileSending } from '@/services/deletedWhileSending'
import { mergeChatMessages } from '../messages/mergeChatMessages'
import type { ChatMessage } from '../types'
import { BatchRows } from './BatchRows'

test.each(['text', 'image'] as const)(
  'a %s that the history brings before the request has ended is shown once',
  (type) => {
    let messages: ChatMessage[] = []
    const rows = new BatchRows({
      setMessages: (next) => void (messages = typeof next === 'function' ? next(messages) : next),
    })
    const own = { role: 'user', type, content: '周末', createdAt: new Date().toISOString() } as const
    rows.show([{ ...own, id: 'text-batch-1', sending: true }])
    const stored = { ...own, id: 'stored' }
    messages = mergeChatMessages(messages, [stored])
    void rows.store('text-batch-1', stored)
    expect(messages).toMatchObject([{ id: 'stored', rowId: 'text-batch-1' }])
  },
)

test('a file message that is deleted during its upload is deleted on the server too', async () => {
  const remove = vi.spyOn(AiApi, 'deleteMessage').mockResolvedValue(undefined as never)
  const rows = new BatchRows({ setMessages: () => undefined })
  markDeletedWhileSending('file-batch-1')
  await rows.store('file-batch-1', { id: 'stored' })
  expect(rows.isStored('file-batch-1')).toBe(false)
  expect(remove).toHaveBeenCalledWith('stored')
})
