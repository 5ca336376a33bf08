import { MessageApi } from '@/services/MessageApi'
import type { ChatMessage } from '../types'
import { editMessage, regenerateReply } from './askAgain'

test.each([
  ['never reached the server', { id: 'user-temp-1', error: true }, false],
  ['is stored', { id: 'u1' }, true],
])('asked again, a question that %s is there once', (_, own, skipUserMessage) => {
  const question: ChatMessage = { role: 'user', type: 'text', content: '散步了吗', ...own }
  const broken: ChatMessage = { id: 'bot-temp-1', role: 'assistant', type: 'bot', error: true }
  let messages = [question, broken]
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const setMessages = (next: ChatMessage[] | ((now: ChatMessage[]) => ChatMessage[])) =>
    void (messages = typeof next === 'function' ? next(messages) : next)
  regenerateReply({ messages, setMessages, sendMessage, scrollToBottomOnSend: () => undefined }, 'bot-temp-1')
  expect(sendMessage).toHaveBeenCalledWith(question.id, '散步了吗', { skipUserMessage })
  // Only a message that is sending takes the server's id.
  expect(messages).toEqual([skipUserMessage ? question : { ...question, sending: true, error: false }])
})

test.each<[string, Partial<ChatMessage>, boolean]>([
  ['the last question gets a new answer', {}, true],
  ['unless its answer has booked money', { savedFinanceIds: ['f'] }, false],
  ['an older one only its words', { role: 'user', type: 'text' }, false],
])('edited: %s', async (_, later, isAsked) => {
  vi.spyOn(MessageApi, 'updateContent').mockResolvedValue({} as never)
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  const messages: ChatMessage[] = [
    { id: 'u1', role: 'user', type: 'text', content: '散步了吗' },
    { id: 'b1', role: 'assistant', type: 'text', content: '还没', ...later },
  ]
  await editMessage({ messages, setMessages: vi.fn(), sendMessage, scrollToBottomOnSend: vi.fn() }, 'u1', '跑步了吗')
  expect(sendMessage).toHaveBeenCalledTimes(isAsked ? 1 : 0)
})

test('words that the server refuses give way to the old ones, and nothing is asked', async () => {
  vi.spyOn(MessageApi, 'updateContent').mockRejectedValue(new Error('太长了'))
  const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
  let messages: ChatMessage[] = [{ id: 'u1', role: 'user', type: 'text', content: '散步了吗' }]
  const setMessages = (next: ChatMessage[] | ((now: ChatMessage[]) => ChatMessage[])) =>
    void (messages = typeof next === 'function' ? next(messages) : next)
  const chat = { messages, setMessages, sendMessage, scrollToBottomOnSend: vi.fn() }
  await expect(editMessage(chat, 'u1', '跑步了吗')).rejects.toThrow('太长了')
  expect([messages[0]?.content, sendMessage.mock.calls.length]).toEqual(['散步了吗', 0])
})
