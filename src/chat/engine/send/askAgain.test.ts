import { MessageApi } from '@/services/MessageApi'
import type { ChatMessage } from '../types'
import { editMessage, regenerateReply } from './askAgain'

test.each([
  ['never reached the server', { id: 'user-temp-1', error: true }, false],
  ['is stored', { id: 'u1' }, true],
])('when a reply is regenerated, a question that %s is stored only once', (_, own, skipUserMessage) => {
  const question: ChatMessage = { role: 'user', type: 'text', content: '散步了吗', ...own }
  const broken: ChatMessage = { id: 'bot-temp-1', role: 'assistant', type: 'bot', error: true }
  let messages = [question, broken]
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const setMessages = (next: ChatMessage[] | ((now: ChatMessage[]) => ChatMessage[])) =>
    void (messages = typeof next === 'function' ? next(messages) : next)
  regenerateReply({ messages, setMessages, sendMessage, scrollToBottomOnSend: () => undefined }, 'bot-temp-1')
  expect(sendMessage).toHaveBeenCalledWith(question.id, '散步了吗', { skipUserMessage })
  // The message must be in the state `sending`, or it wouldn't get the server's id.
  expect(messages).toEqual([skipUserMessage ? question : { ...question, sending: true, error: false }])
})

test.each<[string, Partial<ChatMessage>, boolean]>([
  ['the last question gets a new answer', {}, true],
  ['the last question does not if its answer has saved a bill', { savedFinanceIds: ['f'] }, false],
  [
    'nor if the bill is known only from the text, as after a reload',
    { content: '记好了\n\n[[card:finance:f]]' },
    false,
  ],
  ['an older question does not', { role: 'user', type: 'text' }, false],
])('after an edit: %s', async (_, later, isAsked) => {
  vi.spyOn(MessageApi, 'updateContent').mockResolvedValue({} as never)
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const messages: ChatMessage[] = [
    { id: 'u1', role: 'user', type: 'text', content: '散步了吗' },
    { id: 'b1', role: 'assistant', type: 'text', content: '还没', ...later },
  ]
  await editMessage({ messages, setMessages: vi.fn(), sendMessage, scrollToBottomOnSend: vi.fn() }, 'u1', '跑步了吗')
  expect(sendMessage).toHaveBeenCalledTimes(isAsked ? 1 : 0)
})

test.each([
  ['with the same text, the same turn is requested again', '散步了吗', 't1'],
  ['with another text, a new turn begins', '跑步了吗', undefined],
])('editing a question whose answer was lost: %s', async (_, text, turnId) => {
  vi.spyOn(MessageApi, 'updateContent').mockResolvedValue({} as never)
  const sendMessage = vi.fn(async (..._sent: unknown[]) => ({ needsRecovery: false }))
  const messages: ChatMessage[] = [
    { id: 'u1', role: 'user', type: 'text', content: '散步了吗' },
    { id: 'bot-temp-1', role: 'assistant', type: 'bot', error: true, turnId: 't1' },
  ]
  await editMessage({ messages, setMessages: vi.fn(), sendMessage, scrollToBottomOnSend: vi.fn() }, 'u1', text)
  expect(sendMessage.mock.calls).toEqual([['u1', text, { ...(turnId && { turnId }), skipUserMessage: true }]])
})

test('if the server refuses an edit, the old text is back and the assistant is not asked', async () => {
  vi.spyOn(MessageApi, 'updateContent').mockRejectedValue(new Error('太长了'))
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  let messages: ChatMessage[] = [{ id: 'u1', role: 'user', type: 'text', content: '散步了吗' }]
  const setMessages = (next: ChatMessage[] | ((now: ChatMessage[]) => ChatMessage[])) =>
    void (messages = typeof next === 'function' ? next(messages) : next)
  const chat = { messages, setMessages, sendMessage, scrollToBottomOnSend: vi.fn() }
  await expect(editMessage(chat, 'u1', '跑步了吗')).rejects.toThrow('太长了')
  expect([messages[0]?.content, sendMessage.mock.calls.length]).toEqual(['散步了吗', 0])
})

const image: ChatMessage = { id: 'i', role: 'user', type: 'image', imageFileIds: ['i1', 'i2'] }
const file = (id: string, more?: Partial<ChatMessage>): ChatMessage => ({
  id: `m-${id}`,
  role: 'user',
  type: 'file',
  fileFileId: id,
  ...more,
})
const voice: ChatMessage = { id: 'v', role: 'user', type: 'voice', voiceText: '还有一件事', audioFileId: 'a1' }

test.each<[string, ChatMessage[], ChatMessage[], object, boolean]>([
  ['two documents', [], [file('f1'), file('f2')], { hasFile: true, fileId: 'f1', fileIds: ['f1', 'f2'] }, true],
  ['images before the text', [image], [], { hasImage: true, imageFileId: 'i1', imageFileIds: ['i1', 'i2'] }, true],
  [
    'but not a file that is private now',
    [],
    [file('f1', { privacyLocked: true }), file('f2')],
    { fileIds: ['f2'] },
    true,
  ],
  ['a file, then a voice message as next question', [], [file('f1'), voice], { fileIds: ['f1'] }, false],
])('a question is asked again with all its attachments: %s', async (_, before, after, attached, isEditAsked) => {
  vi.spyOn(MessageApi, 'updateContent').mockResolvedValue({} as never)
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const references = [
    { id: 'r1', fileId: 'r1', type: 'audio', filename: '会议.mp3' },
    { id: 'r2', fileId: 'r2', type: 'file' },
    { id: 'r3', filename: '没有文件' },
  ]
  const question: ChatMessage = { id: 'u1', role: 'user', type: 'text', content: '比较一下', references }
  const broken: ChatMessage = { id: 'b1', role: 'assistant', type: 'bot', error: true }
  const messages = [...before, question, ...after, broken]
  const chat = { messages, setMessages: vi.fn(), sendMessage, scrollToBottomOnSend: vi.fn() }
  const all = expect.objectContaining({
    ...attached,
    references: [expect.objectContaining({ fileId: 'r1' })],
  }) as object
  regenerateReply(chat, 'b1')
  expect(sendMessage).toHaveBeenLastCalledWith(after.includes(voice) ? 'v' : 'u1', expect.anything(), all)
  sendMessage.mockClear()
  await editMessage(chat, 'u1', '哪份更好')
  if (isEditAsked) expect(sendMessage).toHaveBeenCalledWith('u1', '哪份更好', all)
  else expect(sendMessage).not.toHaveBeenCalled()
})

test('an edited question is not sent with the documents of the previous question', async () => {
  vi.spyOn(MessageApi, 'updateContent').mockResolvedValue({} as never)
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const messages: ChatMessage[] = [file('f1'), image, { id: 'u1', role: 'user', type: 'text', content: '这是哪里' }]
  await editMessage({ messages, setMessages: vi.fn(), sendMessage, scrollToBottomOnSend: vi.fn() }, 'u1', '这是谁')
  const sent = { hasImage: true, imageFileId: 'i1', imageFileIds: ['i1', 'i2'], skipUserMessage: true }
  expect(sendMessage).toHaveBeenCalledWith('u1', '这是谁', sent)
})
